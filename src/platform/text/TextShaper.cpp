#include "TextShaper.h"

#include "engine/core/Numbers.h"
#include "engine/draw/RichText.h"

#include <QGlyphRun>
#include <QTextLayout>

namespace Platform {

using namespace Engine;

namespace {

constexpr qreal endless = 1 << 22;

// The UTF-16 position of each byte of the text, and of its end.
std::vector<int> PositionsOf(const std::string& text, const QString& wide) {
    std::vector<int> positions(text.size() + 1, static_cast<int>(wide.size()));
    std::size_t byte = 0;
    for (int i = 0; i < wide.size() && byte < text.size(); ++i) {
        char16_t unit = wide[i].unicode();
        int bytes = unit < 0x80 ? 1 : unit < 0x800 ? 2 : wide[i].isHighSurrogate() ? 4 : 3;
        for (int end = bytes; end > 0 && byte < text.size(); --end)
            positions[byte++] = i;
        if (bytes == 4)
            ++i;
    }
    return positions;
}

// From the layout's coordinates, which are large and point down, to those of the text.
struct Scale {
    float factor;
    float operator()(qreal length) const { return static_cast<float>(length) * factor; }
    Vector2 operator()(QPointF point) const { return {(*this)(point.x()), -(*this)(point.y())}; }
};

void Break(QTextLayout& layout, const TextStyle& style, qreal width) {
    QTextOption option(Qt::AlignLeft | Qt::AlignAbsolute);
    option.setWrapMode(style.wrap ? QTextOption::WrapAtWordBoundaryOrAnywhere : QTextOption::ManualWrap);
    layout.setTextOption(option);

    layout.beginLayout();
    qreal top = 0, widest = 0;
    for (auto line = layout.createLine(); line.isValid(); line = layout.createLine()) {
        line.setLineWidth(style.wrap ? std::min(width, endless) : endless);
        line.setPosition({0, top});
        top += line.height() * style.lineSpacing;
        widest = std::max(widest, line.naturalTextWidth());
    }
    layout.endLayout();

    if (style.across != TextStyle::Across::Left)
        for (int i = 0; i < layout.lineCount(); ++i) {
            auto line = layout.lineAt(i);
            qreal room = widest - line.naturalTextWidth();
            line.setPosition({style.across == TextStyle::Across::Right ? room : room / 2, line.y()});
        }
}

} // namespace

std::shared_ptr<const ShapedText> TextShaper::Shape(const std::string& text, const TextStyle& style, float width) {
    RichText rich = ParseRichText(text, style);
    QString wide = QString::fromStdString(rich.plain);
    auto positions = PositionsOf(rich.plain, wide);
    wide.replace('\n', QChar(QChar::LineSeparator));

    auto shaped = std::make_shared<ShapedText>();
    Scale scale{style.size / Fonts::ShapingSize};
    QFont font = Fonts::Named(style.font, style.bold, style.italic);
    QTextLayout layout(wide, font);
    layout.setCacheEnabled(true);

    QList<QTextLayout::FormatRange> formats;
    auto endOf = [&](std::size_t run) {
        return run + 1 < rich.runs.size() ? positions[rich.runs[run + 1].begin] : static_cast<int>(wide.size());
    };
    for (std::size_t i = 0; i < rich.runs.size(); ++i) {
        auto& run = rich.runs[i];
        if (run.bold == style.bold && run.size == style.size)
            continue;
        QFont own = Fonts::Named(style.font, run.bold, style.italic);
        own.setPixelSize(std::max(1, RoundHalfAwayFromZero(run.size / scale.factor)));
        QTextCharFormat format;
        format.setFont(own);
        int begin = positions[run.begin];
        formats.push_back({begin, endOf(i) - begin, format});
    }
    layout.setFormats(formats);
    Break(layout, style, width / scale.factor);

    for (int i = 0; i < layout.lineCount(); ++i) {
        auto line = layout.lineAt(i);
        shaped->size = {std::max(shaped->size.x, scale(line.naturalTextWidth())),
                        scale(line.y() + line.height() * style.lineSpacing)};
        for (std::size_t r = 0; r < rich.runs.size(); ++r) {
            auto& run = rich.runs[r];
            int begin = std::max(positions[run.begin], line.textStart());
            int end = std::min(endOf(r), line.textStart() + line.textLength());
            if (begin >= end)
                continue;
            for (auto& glyphs : line.glyphRuns(begin, end - begin)) {
                auto number = fonts.NumberOf(glyphs.rawFont());
                auto size = scale(glyphs.rawFont().pixelSize());
                auto indexes = glyphs.glyphIndexes();
                auto places = glyphs.positions();
                for (int g = 0; g < indexes.size(); ++g)
                    shaped->glyphs.push_back({number, indexes[g], scale(places[g]), size, run.color});
            }
            if (run.link.empty())
                continue;
            float from = scale(line.cursorToX(begin)), to = scale(line.cursorToX(end));
            if (shaped->links.empty() || shaped->links.back().target != run.link)
                shaped->links.push_back({run.link, {}});
            shaped->links.back().areas.push_back(
                {std::min(from, to), -scale(line.y() + line.height()), std::abs(to - from), scale(line.height())});
        }
    }

    shaped->lineHeight = scale(QFontMetricsF(font).height()) * style.lineSpacing;
    shaped->cursorPlaces.reserve(positions.size());
    for (int position : positions) {
        auto line = layout.lineForTextPosition(position);
        if (line.isValid())
            shaped->cursorPlaces.push_back(scale(QPointF(line.cursorToX(position), line.y() + line.height())));
        else
            shaped->cursorPlaces.push_back({0, -shaped->lineHeight});
    }
    return shaped;
}

} // namespace Platform
