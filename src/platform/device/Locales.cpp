/*
 * Finds cultures by name or number and formats values for them with Qt's locale data. Both
 * searches end in `Find` by name, which builds the `Culture` and takes its number from the table
 * `identifiers`. The formatting methods turn a culture's name back into a `QLocale` through
 * `LocaleOf`, so nothing is kept between calls.
 */
#include "Locales.h"

#include <QDateTime>
#include <QLocale>
#include <QTimeZone>

namespace Platform {

using namespace Engine;

namespace {

// The low ten bits of Microsoft's language number (LCID) are the language without its region.
constexpr int languageBits = 0x3FF;

// Both searches take the first match, so a language's main entry must come before its other
// regions: "de-DE" stands before "de-CH". `Find` by number cuts the language out of the name, so
// each language code here must have two letters.
constexpr std::pair<int, const char*> identifiers[] = {
    {1025, "ar-SA"}, {1026, "bg-BG"}, {1027, "ca-ES"},  {1028, "zh-TW"},  {1029, "cs-CZ"},  {1030, "da-DK"},
    {1031, "de-DE"}, {1032, "el-GR"}, {1033, "en-US"},  {1035, "fi-FI"},  {1036, "fr-FR"},  {1037, "he-IL"},
    {1038, "hu-HU"}, {1039, "is-IS"}, {1040, "it-IT"},  {1041, "ja-JP"},  {1042, "ko-KR"},  {1043, "nl-NL"},
    {1044, "nb-NO"}, {1045, "pl-PL"}, {1046, "pt-BR"},  {1048, "ro-RO"},  {1049, "ru-RU"},  {1050, "hr-HR"},
    {1051, "sk-SK"}, {1052, "sq-AL"}, {1053, "sv-SE"},  {1054, "th-TH"},  {1055, "tr-TR"},  {1056, "ur-PK"},
    {1057, "id-ID"}, {1058, "uk-UA"}, {1059, "be-BY"},  {1060, "sl-SI"},  {1061, "et-EE"},  {1062, "lv-LV"},
    {1063, "lt-LT"}, {1065, "fa-IR"}, {1066, "vi-VN"},  {1067, "hy-AM"},  {1069, "eu-ES"},  {1071, "mk-MK"},
    {1078, "af-ZA"}, {1079, "ka-GE"}, {1080, "fo-FO"},  {1081, "hi-IN"},  {1082, "mt-MT"},  {1086, "ms-MY"},
    {1087, "kk-KZ"}, {1089, "sw-KE"}, {1097, "ta-IN"},  {1106, "cy-GB"},  {1110, "gl-ES"},  {2052, "zh-CN"},
    {2055, "de-CH"}, {2057, "en-GB"}, {2058, "es-MX"},  {2060, "fr-BE"},  {2064, "it-CH"},  {2067, "nl-BE"},
    {2068, "nn-NO"}, {2070, "pt-PT"}, {2077, "sv-FI"},  {3073, "ar-EG"},  {3076, "zh-HK"},  {3079, "de-AT"},
    {3081, "en-AU"}, {3082, "es-ES"}, {3084, "fr-CA"},  {4100, "zh-SG"},  {4103, "de-LU"},  {4105, "en-CA"},
    {4108, "fr-CH"}, {5124, "zh-MO"}, {5127, "de-LI"},  {5129, "en-NZ"},  {5132, "fr-LU"},  {6153, "en-IE"},
    {7177, "en-ZA"}, {9226, "es-CO"}, {10250, "es-PE"}, {11274, "es-AR"}, {13322, "es-CL"}, {16393, "en-IN"},
};

QLocale LocaleOf(const Culture& culture) {
    QLocale locale(QString::fromStdString(culture.name));
    locale.setNumberOptions(QLocale::OmitGroupSeparator);
    return locale;
}

// The time is already local. Labelling it as UTC keeps Qt from shifting it by the device's time
// zone.
QDateTime ToQt(LocalTime time) {
    return QDateTime::fromMSecsSinceEpoch(time.time_since_epoch().count(), QTimeZone::utc());
}

// Returns the locale's short date format, but with four-digit years.
QString DateFormat(const QLocale& locale) {
    QString format = locale.dateFormat(QLocale::ShortFormat);
    // Turns "dd.MM.yy" into "dd.MM.yyyy". A format that already has four digits must stay as it
    // is, because the replacement would double its "yyyy".
    return format.contains("yyyy") ? format : format.replace("yy", "yyyy");
}

} // namespace

std::optional<Culture> Locales::Find(std::string_view name) const {
    QString asked = QString::fromUtf8(name.data(), static_cast<qsizetype>(name.size())).replace('_', '-');
    QLocale locale(asked);
    Culture culture;
    culture.language = locale.name().section('_', 0, 0).toStdString();
    culture.displayName = QLocale::languageToString(locale.language()).toStdString();
    bool hasRegion = asked.contains('-');
    QString full = locale.name().replace('_', '-');
    // Qt silently picks another locale if it does not know the name, so the result is compared
    // with what was asked. The region is the last part, which lets "zh-Hant-TW" pass as "zh-TW". A
    // name that ends with a script, such as "zh-Hans", is not found.
    if (locale.language() == QLocale::C ||
        asked.section('-', 0, 0).compare(culture.language.c_str(), Qt::CaseInsensitive) ||
        (hasRegion && asked.section('-', -1).compare(full.section('-', -1), Qt::CaseInsensitive)))
        return std::nullopt;

    culture.name = hasRegion ? full.toStdString() : culture.language;
    if (hasRegion)
        culture.displayName += " (" + QLocale::territoryToString(locale.territory()).toStdString() + ")";
    // A region needs an exact match: "de-AT" gets 3079. A language alone takes the low bits of its
    // first entry: "de" finds 1031, and 1031 & 0x3FF is 7. Cultures outside the table keep 0.
    culture.identifier = 0;
    for (auto& [identifier, each] : identifiers)
        if (hasRegion ? each == culture.name : std::string_view(each).starts_with(culture.language + "-")) {
            culture.identifier = hasRegion ? identifier : identifier & languageBits;
            break;
        }
    return culture;
}

// Numbers with a region are above 1023 and those of a language alone are below, so the two
// comparisons cannot be confused. 1031 finds "de-DE", and 7 finds "de" through the same entry.
std::optional<Culture> Locales::Find(int identifier) const {
    for (auto& [each, name] : identifiers)
        if (each == identifier)
            return Find(name);
        else if ((each & languageBits) == identifier)
            return Find(std::string_view(name).substr(0, 2));
    return std::nullopt;
}

Culture Locales::OfDevice() const {
    // Uses the language of the user interface, because the locale for numbers and dates may be another one.
    for (auto& language : QLocale::system().uiLanguages())
        if (auto culture = Find(language.toStdString()))
            return *culture;
    return {};
}

std::string Locales::Number(const Culture& culture, double value, int decimals) const {
    QLocale locale = LocaleOf(culture);
    // Uses the digits 0 to 9 everywhere, as the number pad does.
    if (locale.zeroDigit() != "0")
        locale = QLocale::c();
    // Always writes exactly `decimals` digits after the decimal sign: 1234.5 with two decimals
    // becomes "1234,50" in German, without a separator for the thousands.
    return locale.toString(value, 'f', decimals).toStdString();
}

std::string Locales::ShortDate(const Culture& culture, LocalTime time) const {
    QLocale locale = LocaleOf(culture);
    return locale.toString(ToQt(time), DateFormat(locale)).toStdString();
}

std::string Locales::DateAndTime(const Culture& culture, LocalTime time) const {
    QLocale locale = LocaleOf(culture);
    // Removes the time zone from a format such as "HH:mm:ss t", because it would name UTC, which
    // `ToQt` sets only as a label. Trimming drops the space that is left over.
    QString clock = locale.timeFormat(QLocale::LongFormat).remove('t').trimmed();
    return locale.toString(ToQt(time), DateFormat(locale) + " " + clock).toStdString();
}

std::string Locales::ToUpper(const Culture& culture, std::string_view text) const {
    // Capital letters can depend on the language: where Qt uses ICU, a Turkish "i" becomes "İ".
    return LocaleOf(culture).toUpper(QString::fromUtf8(text.data(), static_cast<qsizetype>(text.size()))).toStdString();
}

} // namespace Platform
