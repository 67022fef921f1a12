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

// Converts lengths and points of the Qt layout to those of the shaped text. The layout has the font size `ShapingSize`,
// and its y axis points down. The y axis of the shaped text points up.
struct Scale {
    float factor;
    float operator()(qreal length) const { return static_cast<float>(length) * factor; }
    Vector2 operator()(QPointF point) const { return {(*this)(point.x()), -(*this)(point.y())}; }
};

// Lays out a single text with Qt.
struct Layout {
    Fonts& fonts;
    const TextStyle& style;
    RichText rich;
    std::vector<int> positions; // each byte's position in the layout's text, in UTF-16 units
    Scale scale{style.size / Fonts::ShapingSize};
    QFont font = Fonts::Named(style.font, style.bold, style.italic);
    QFontMetricsF metrics{font};
    QTextLayout lines;
    std::vector<qreal> bottoms; // the y position of the lower edge of each line
    ShapedText shaped;

    Layout(Fonts& newFonts, const std::string& text, const TextStyle& newStyle)
        : fonts(newFonts), style(newStyle), rich(ParseRichText(text, style)) {
        QString wide = QString::fromStdString(rich.plain);
        positions = PositionsOf(rich.plain, wide);
        lines.setText(wide.replace('\n', QChar(QChar::LineSeparator)));
        lines.setFont(font);
        lines.setCacheEnabled(true);
    }

    int EndOf(std::size_t run) const {
        return run + 1 < rich.runs.size() ? positions[rich.runs[run + 1].begin] : static_cast<int>(lines.text().size());
    }

    // Calls `use` for each run (a section of the text with a single style) that overlaps the line. Passes the begin and
    // the end of the overlap.
    template <class Use>
    void ForEachRun(const QTextLine& line, Use use) const {
        for (std::size_t i = 0; i < rich.runs.size(); ++i) {
            int begin = std::max(positions[rich.runs[i].begin], line.textStart());
            int end = std::min(EndOf(i), line.textStart() + line.textLength());
            if (begin < end)
                use(rich.runs[i], begin, end);
        }
    }

    void ChooseFonts() {
        QList<QTextLayout::FormatRange> formats;
        for (std::size_t i = 0; i < rich.runs.size(); ++i) {
            auto& run = rich.runs[i];
            if (run.bold == style.bold && run.size == style.size)
                continue;
            QFont own = Fonts::Named(style.font, run.bold, style.italic);
            own.setPixelSize(std::max(1, RoundHalfAwayFromZero(run.size / scale.factor)));
            QTextCharFormat format;
            format.setFont(own);
            int begin = positions[run.begin];
            formats.push_back({begin, EndOf(i) - begin, format});
        }
        lines.setFormats(formats);
    }

    // Breaks the text into lines. Their height comes from the style's own font, even if other fonts provide some of the
    // glyphs.
    void Break(qreal width) {
        QTextOption option(Qt::AlignLeft | Qt::AlignAbsolute);
        option.setWrapMode(style.wrap ? QTextOption::WrapAtWordBoundaryOrAnywhere : QTextOption::ManualWrap);
        lines.setTextOption(option);
        lines.beginLayout();
        qreal bottom = 0, widest = 0;
        for (auto line = lines.createLine(); line.isValid(); line = lines.createLine()) {
            line.setLineWidth(style.wrap ? std::min(width, endless) : endless);
            float size = 0;
            ForEachRun(line, [&](auto& run, int, int) { size = std::max(size, run.size); });
            qreal growth = size > 0 ? size / style.size : 1;
            line.setPosition({0, bottom + metrics.ascent() * growth - line.ascent()});
            bottom += metrics.height() * growth * style.lineSpacing;
            bottoms.push_back(bottom);
            widest = std::max(widest, line.naturalTextWidth());
        }
        lines.endLayout();
        shaped.size = {scale(widest), scale(bottom)};
        shaped.lineHeight = scale(metrics.height()) * style.lineSpacing;

        for (int i = 0; style.align.x > 0 && i < lines.lineCount(); ++i) {
            auto line = lines.lineAt(i);
            line.setPosition({(widest - line.naturalTextWidth()) * style.align.x, line.y()});
        }
    }

    void PlaceGlyphs(int index) {
        auto line = lines.lineAt(index);
        ForEachRun(line, [&](auto& run, int begin, int end) {
            for (auto& glyphs : line.glyphRuns(begin, end - begin)) {
                auto number = fonts.NumberOf(glyphs.rawFont());
                auto size = scale(glyphs.rawFont().pixelSize());
                auto indexes = glyphs.glyphIndexes();
                auto places = glyphs.positions();
                for (int i = 0; i < indexes.size(); ++i)
                    shaped.glyphs.push_back({number, indexes[i], scale(places[i]), size, run.color});
            }
            if (run.link.empty())
                return;
            if (shaped.links.empty() || shaped.links.back().target != run.link)
                shaped.links.push_back({run.link, {}});
            qreal from = line.cursorToX(begin), to = line.cursorToX(end);
            qreal top = index > 0 ? bottoms[index - 1] : 0;
            shaped.links.back().areas.push_back({scale(std::min(from, to)), -scale(bottoms[index]),
                                                 scale(std::abs(to - from)), scale(bottoms[index] - top)});
        });
    }

    void PlaceCursors() {
        if (!style.edited)
            positions.resize(1);
        shaped.cursorPlaces.reserve(positions.size());
        for (int position : positions) {
            auto line = lines.lineForTextPosition(position);
            shaped.cursorPlaces.push_back(line.isValid()
                                              ? scale(QPointF(line.cursorToX(position), bottoms[line.lineNumber()]))
                                              : Vector2{0, -shaped.lineHeight});
        }
    }
};

} // namespace

std::shared_ptr<const ShapedText> TextShaper::Shape(const std::string& text, const TextStyle& style, float width) {
    Layout layout(fonts, text, style);
    layout.ChooseFonts();
    layout.Break(width / layout.scale.factor);
    for (int i = 0; i < layout.lines.lineCount(); ++i)
        layout.PlaceGlyphs(i);
    layout.PlaceCursors();
    return std::make_shared<ShapedText>(std::move(layout.shaped));
}

} // namespace Platform
