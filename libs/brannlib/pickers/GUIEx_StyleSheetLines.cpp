#include "brannlib/pickers/GUIEx_StyleSheetLines.h"

#include "brannlib/files/IO_Files.h"
#include "brannlib/files/IO_ReplaceFile.h"
#include "brannlib/files/IO_StyleSheet.h"
#include "brannlib/run/UTLEx_Space.h"
#include "brannlib/run/UTLEx_ThisApp.h"

namespace GUIEx {
StyleSheetLinesC::StyleSheetLinesC(GUI::StandardDialogC* page, const RulesS& rules, int lineId, int textId)
    : m_rules(rules),
      m_line(page->AddCtrl(std::make_unique<FileComboLineCtrlC>())),
      m_text(page->AddCtrl(std::make_unique<GUI::TextCtrlC>())) {
  m_line->SetId(lineId);
  m_text->SetId(textId);
  m_line->SetPersistenceKey(rules.keepKey);
  m_line->GetModel()->SetFolder(IO::F_Stylesheets);
  m_line->GetModel()->SetFilter(L"*.xsl");
  m_line->GetModel()->SetOption(FileComboModelC::FO_NoneSelected);
  m_line->GetModel()->SetNoneEntry(true);
  m_line->SetEmptyAllowed(true);
  m_observer.Attach(m_line->GetSubject());
}

void StyleSheetLinesC::Bind(FileNewComboLineCtrlC* output) {
  m_output = output;
  Update();
}

StringC StyleSheetLinesC::GetPath() const {
  // The box finds the one that was used last with the first question.
  return m_line->GetComboBoxDynInputCtrl()->IsEmpty() ? StringC() : m_line->GetModel()->GetPathToFile();
}
bool StyleSheetLinesC::IsValid() const { return m_valid; }

void StyleSheetLinesC::Update() {
  const StringC sheet = GetPath();
  IO::StyleSheetInfo info;
  m_valid = sheet.IsEmpty() || (IO::ReadStyleSheetInfo(sheet, info).IsEmpty() && info.xmlVersion == m_rules.version &&
                                (!m_rules.ns || IO::CheckStyleSheetNamespace(sheet, m_rules.ns)));
  const auto text = [](int token) { return StringC(UTLEx::ThisAppC::Id(), static_cast<unsigned>(token)); };
  const StringC description = sheet.IsEmpty() ? text(m_rules.descriptionToken) : info.fileDesc;
  m_text->SetText(m_valid ? description : text(m_rules.invalidToken));
  if (!m_output) return;
  const StringC extension = info.fileExt.IsEmpty() ? StringC(L"xml") : info.fileExt;
  m_output->GetFileModel()->SetFilter(L"*." + extension);
  const StringC name = m_output->GetFileName();
  if (!IO::Path::GetExtension(name).IsEmpty())
    m_output->SetFileName(IO::Path::GetFileNameWithoutExtension(name) + L"." + extension);
}
}

namespace IO {
namespace {
bool Write(const std::function<bool(const StringC&)>& write, const StringC& xml, StringC& error) {
  try {
    if (write(xml)) return true;
    if (error.IsEmpty()) error = L"Can't write to file.";
  } catch (const IOException& failure) {
    error = failure.Message;
  }
  return false;
}
}

ReportResultT WriteReport(const StringC& out, const StringC& xsl, uint64_t estimate,
                          const std::function<bool(const StringC& xml)>& write, StringC& error) {
  error.Empty();
  if (!UTLEx::CmdCheckFreeSpace(out, estimate, true).Execute()) return RP_NoSpace;
  ReplaceFileC report(out);
  if (xsl.IsEmpty()) {
    if (!Write(write, report.GetPath(), error)) return RP_NotWritten;
  } else {
    const ReplaceFileC xml(Path::Combine(Path::GetDirectoryName(out),
                                         L"report.xml"));  // never takes that place: it goes with this function
    if (!Write(write, xml.GetPath(), error)) return RP_NotWritten;
    error = TransformXml(xml.GetPath(), xsl, report.GetPath());
    if (!error.IsEmpty())
      return error == L"Create stream fail" || error == L"Not enough memory" || error == L"Load XML document fail"
                 ? RP_NotWritten
                 : RP_BadSheet;
  }
  if (report.Commit()) return RP_Done;
  error = L"Can't write to file.";
  return RP_NotWritten;
}
}
