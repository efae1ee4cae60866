#pragma once
#include "base/Std.h"
#include "brannlib/pickers/GUIEx_FileCombo.h"
#include "gui/SimpleCtrls.h"
#include "gui/StandardDialog.h"

namespace GUIEx {
// the part of a report page that WatchPost and ShapeAudit share
class StyleSheetLinesC {
 public:
  // "2.00"; "3.00" and "urn:ShapeAudit-3.00"
  struct RulesS {
    StringC version;
    const char* ns = nullptr;
    int descriptionToken, invalidToken, keepKey;
  };

  // file line, description below
  StyleSheetLinesC(GUI::StandardDialogC*, const RulesS&, int lineId, int textId);
  // its pattern follows the stylesheet's extension; without a stylesheet "xml"
  void Bind(FileNewComboLineCtrlC*);
  void Update();  // on event 1 of the file line and when the page opens
  // "" without a stylesheet, which is valid
  StringC GetPath() const;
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
enum ReportResultT { RP_Done, RP_NoSpace /* told already */, RP_NotWritten, RP_BadSheet };

// write puts the XML into that file. The old report stays unless the result is RP_Done
ReportResultT WriteReport(const StringC& out, const StringC& xsl, uint64_t estimate,
                          const std::function<bool(const StringC& xml)>& write, StringC& error);
}
