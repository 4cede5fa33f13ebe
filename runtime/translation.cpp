#include "runtime/translation.h"

#include <algorithm>

#include "runtime/flags.h"
#include "runtime/host/user.h"

namespace kiv {
namespace {

constexpr struct {
  std::string_view english, german;
} kTexts[] = {
    // Notices
    {"On the keyboard:", "Auf der Tastatur:"},
    {"F1 shows all keys", "F1 zeigt alle Tasten"},
    {"This is the sample game. To play your own copy, put its package file beside Tavrin and "
     "start again.",
     "Das ist das Beispielspiel. Um deine eigene Kopie zu spielen, lege ihre Paketdatei neben "
     "Tavrin und starte neu."},
    {"That match runs on another version of Tavrin. This is {}",
     "Diese Partie läuft mit einer anderen Version von Tavrin. Du hast {}"},
    {"You are in that match already. A copy of your folder counts as the same player",
     "Du spielst in dieser Partie schon mit. Eine Kopie deines Ordners zählt als derselbe Spieler"},
    {"There is no online service", "Es gibt keinen Online-Dienst"},
    {"Achievement unlocked: {}", "Erfolg freigeschaltet: {}"},
    {"Press {} to see your achievements", "{} zeigt deine Erfolge"},
    {"No key is set for your achievements", "Für deine Erfolge ist keine Taste festgelegt"},
    {"Saving takes long", "Das Speichern dauert lange"},
    {"Saving. Tavrin ends when everything is kept; close it again to end at once",
     "Tavrin speichert noch und endet dann. Noch einmal schließen beendet es sofort"},
    {"Player {}", "Spieler {}"},
    {"Achievements", "Erfolge"},
    {"None yet", "Noch keine"},

    // The settings menu
    {"TAVRIN  -  SETTINGS", "TAVRIN  -  EINSTELLUNGEN"},
    {"Display mode", "Anzeige"},
    {"Fullscreen", "Vollbild"},
    {"Windowed", "Fenster"},
    {"F11 also switches between windowed and fullscreen.",
     "F11 wechselt auch zwischen Fenster und Vollbild."},
    {"Window size", "Fenstergröße"},
    {"Size of the window in windowed mode. Applies next launch.",
     "Größe des Fensters. Gilt ab dem nächsten Start."},
    {"Window size changes on the next launch.",
     "Die Fenstergröße ändert sich beim nächsten Start."},
    {"Render resolution", "Auflösung"},
    {"Internal rendering resolution. Applies next launch.",
     "So fein wird das Bild berechnet. Gilt ab dem nächsten Start."},
    {"Render resolution changes on the next launch.",
     "Die Auflösung ändert sich beim nächsten Start."},
    {"1x  1280x720 (original)", "1x  1280x720 (Original)"},
    {"Wait for the monitor refresh. Off can tear.",
     "Wartet auf den Monitor. Ohne können Bilder zerreißen."},
    {"On", "An"},
    {"Off", "Aus"},
    {"Aspect ratio", "Seitenverhältnis"},
    {"Keep 16:9", "16:9 behalten"},
    {"Stretch to window", "Fenster füllen"},
    {"Keep 16:9 adds black bars on other window shapes.",
     "Bei 16:9 bleiben andere Fenster am Rand schwarz."},
    {"Texture filtering", "Texturfilter"},
    {"Game default", "Wie im Spiel"},
    {"Sharper textures seen at an angle.", "Schärfere Texturen bei schrägem Blick."},
    {"Keyboard controls", "Tastatursteuerung"},
    {"Play with the keyboard as controller 1.", "Spiele mit der Tastatur als Controller 1."},
    {"Edit keyboard keys", "Tasten ändern"},
    {"Choose which key presses each controller button.",
     "Wähle zu jedem Knopf des Controllers eine Taste."},
    {"Close menu", "Menü schließen"},
    {"Quit game", "Spiel beenden"},
    {"press again to quit", "noch einmal zum Beenden"},
    {"Up/Down select, Left/Right change. Saved automatically.",
     "Hoch/Runter wählt, Links/Rechts ändert. Wird sofort gespeichert."},
    {"F1 / Esc: close     F3: performance     F11: fullscreen     Tavrin ",
     "F1 / Esc: schließen     F3: Leistung     F11: Vollbild     Tavrin "},

    // Its keys
    {"KEYBOARD KEYS", "TASTEN"},
    {"D-pad up", "Steuerkreuz hoch"},
    {"D-pad down", "Steuerkreuz runter"},
    {"D-pad left", "Steuerkreuz links"},
    {"D-pad right", "Steuerkreuz rechts"},
    {"Left bumper (LB)", "Linke Schultertaste (LB)"},
    {"Right bumper (RB)", "Rechte Schultertaste (RB)"},
    {"Left trigger (LT)", "Linker Trigger (LT)"},
    {"Right trigger (RT)", "Rechter Trigger (RT)"},
    {"Up", "Hoch"},
    {"Down", "Runter"},
    {"Left", "Links"},
    {"Right", "Rechts"},
    {"Enter", "Eingabe"},
    {"Space", "Leertaste"},
    {"Backspace", "Rücktaste"},
    {"Shift", "Umschalt"},
    {"Control", "Strg"},
    {"Insert", "Einfg"},
    {"Delete", "Entf"},
    {"Home", "Pos1"},
    {"End", "Ende"},
    {"PageUp", "Bild auf"},
    {"PageDown", "Bild ab"},
    {"(none)", "(keine)"},
    {"Reset to defaults", "Alle zurücksetzen"},
    {"Back", "Zurück"},
    {"press a key...", "drücke eine Taste ..."},
    {"Press the new key. Esc cancels.", "Drücke die neue Taste. Esc bricht ab."},
    {"Enter: change key   Backspace / Left: back",
     "Eingabe: Taste ändern   Rücktaste / Links: zurück"},
    {"Keys only work when Keyboard controls is On.",
     "Die Tasten gelten nur, wenn die Tastatursteuerung an ist."},
};

constexpr bool HasValue(std::string_view text) { return text.find("{}") != text.npos; }
static_assert(std::ranges::all_of(kTexts, [](const auto& each) {
  return HasValue(each.english) == HasValue(each.german);
}));

// The language of a locale such as "de_DE.UTF-8"; null if games don't have it.
const std::string_view* FindLanguage(std::string_view locale) {
  const auto found = std::ranges::find_if(
      kLanguages, [&](std::string_view code) { return locale.starts_with(code); });
  return found == std::end(kLanguages) ? nullptr : found;
}

cvar::Flag<std::string> language{
    "language",
    "Game",
    "en, ja, de, fr, es, it, ko, zh or pt; empty for the system's language",
    "",
    {.accepts = [](const std::string& name) { return name.empty() || FindLanguage(name); }}};

}  // namespace

size_t GetLanguage() {
  static const std::string system_locale = host::GetLocale();
  const std::string set = language;
  const std::string_view* const found = FindLanguage(set.empty() ? system_locale : set);
  return found ? found - kLanguages : 0;
}

std::string Translate(std::string_view text) {
  const auto* const found =
      std::ranges::find(kTexts, text, [](const auto& each) { return each.english; });
  const bool is_german = kLanguages[GetLanguage()] == "de";
  return std::string(is_german && found != std::end(kTexts) ? found->german : text);
}

}  // namespace kiv
