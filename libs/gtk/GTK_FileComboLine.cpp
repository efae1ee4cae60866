#include "gtk/GTK_FileComboLine.h"

namespace GTK {
namespace {
constexpr int FILE_CHOSEN = 1002;

StringC Pattern(StringC extension) {
  extension.Trim();
  extension.TrimLeft(L".");
  return extension.IsEmpty() || extension == L"*" ? StringC(L"*") : L"*." + extension;
}
StringC Prefix(StringC prefix) {
  prefix.Trim();
  return prefix == L"*" ? StringC() : prefix;
}
}

GtkFileComboLineC::GtkFileComboLineC(const StringC& subfolder, const StringC& extension, const StringC& prefix)
    : m_file(*GetModel()) {
  m_file.SetSubfolder(subfolder);
  m_file.SetFilter(Pattern(extension));
  m_file.SetPrefix(Prefix(prefix));
  m_file.SetShowExtension(false);
}

StringC GtkFileComboLineC::GetFileName() const {
  return m_file.IsFileListEmpty() ? StringC() : m_file.GetListIterator()->GetElementStr();
}
StringC GtkFileComboLineC::GetPathToFile() const { return m_file.GetPathToFile(); }
unsigned GtkFileComboLineC::GetDevice() const { return m_file.GetDevice(); }

void GtkFileComboLineC::SetDeleteAllowed(bool allowed) { m_file.SetOption(GUIEx::FileComboModelC::FO_Delete, allowed); }
void GtkFileComboLineC::SetShowExtension(bool shown) { m_file.SetShowExtension(shown); }
void GtkFileComboLineC::SetTitle(const StringC& title) { m_file.SetTitle(title); }

void GtkFileComboLineC::SetCopyExtensions(const StringC& extensions) {
  m_copyExtensions = extensions;
  m_file.SetFileSet(m_copyExtensions, m_deleteRelated);
  m_file.OfferCopy(!extensions.IsEmpty());
}
void GtkFileComboLineC::SetDeleteRelated(bool related) {
  m_deleteRelated = related;
  m_file.SetFileSet(m_copyExtensions, m_deleteRelated);
}

void GtkFileComboLineC::Select(unsigned device, const StringC& name) {
  GUI::ComboBoxDynCtrlC* files = GetComboBoxDynInputCtrl();
  const bool isThere = !device || m_file.SetDevice(device);
  if (!isThere || name.IsEmpty() || !files->SetSelectedStr(name)) files->SetNoneSelected(true);
}

void GtkFileComboLineC::OnOwnEvent(int event) {
  FileComboLineCtrlC::OnOwnEvent(event);
  if (event == GUI::CE_SelectionTaken) GetSubject().Post(FILE_CHOSEN, GetId());
}
}
