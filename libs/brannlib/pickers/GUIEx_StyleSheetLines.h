#pragma once
#include "base/Std.h"
#include "brannlib/pickers/GUIEx_FileCombo.h"
#include "gui/SimpleCtrls.h"
#include "gui/StandardDialog.h"

namespace GUIEx {
// The lines of a report page that choose a stylesheet and say what it makes.
class StyleSheetLinesC {
 public:
  // Which stylesheets fit.
  struct RulesS {
    StringC version;           // of the XML that they read, "2.00"
    const char* ns = nullptr;  // a namespace that they must declare; null: none
    // Texts of the app: while none is chosen, and for one that does not fit. The key remembers the choice.
    int descriptionToken, invalidToken, keepKey;
  };

  // lineId: of the file line. textId: of the description below it.
  StyleSheetLinesC(GUI::StandardDialogC*, const RulesS&, int lineId, int textId);
  // The pattern of that line follows the stylesheet's extension; without a stylesheet it is "xml".
  void Bind(FileNewComboLineCtrlC*);
  void Update();            // when the page opens; a new choice does it by itself
  StringC GetPath() const;  // "": no stylesheet, which is valid
  bool IsValid() const;

 private:
  RulesS m_rules;
  FileComboLineCtrlC* m_line;
  GUI::TextCtrlC* m_text;
  FileNewComboLineCtrlC* m_output = nullptr;
  bool m_valid = true;
  OBS::ObserverC m_observer{[this](int event, int) {
    if (event == GUI::CE_SelectionChanged) Update();
  }};
};
}

namespace IO {
// What WriteReport reached.
enum ReportResultT { RP_Done, RP_NoSpace, RP_NotWritten, RP_BadSheet };

// write puts the XML into the file that it is given; xsl "": that is the report. The old report stays unless the result
// is RP_Done. estimate: bytes that must be free.
ReportResultT WriteReport(const StringC& out, const StringC& xsl, uint64_t estimate,
                          const std::function<bool(const StringC& xml)>& write, StringC& error);
}
