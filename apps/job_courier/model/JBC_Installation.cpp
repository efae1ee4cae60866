#include "model/JBC_Installation.h"

#include <fstream>
#include <sstream>

#include "JBC_Texts.h"
#include "base/Archive.h"
#include "base/Txt.h"
#include "brannlib/lists/GUIEx_PropertyTreeIterator.h"

namespace JBC {
namespace {
constexpr unsigned ARCHIVE_Types = 8, VERSION_Types = 703;
constexpr const char* STYLE_SHEETS[] = {"Demarcation QC Summary Report.xsl", "Field QC Summary Report.xsl",
                                        "Final Survey QC Summary Report.xsl", "Survey Report QC Summary.xsl"};

void Read(GUIEx::PropertyTreeIteratorC& document) {
  std::ifstream file(RSC::AppResourceFolder(JBC_APP_ID) / "Installation.xml");
  QTN_ASSERT(document.ReadXml(file));
}

template <class T>
std::vector<T> Split(const StringC& text) {
  std::istringstream words(text.ToUtf8());
  return {std::istream_iterator<T>(words), {}};
}

std::vector<TaskCfg> ReadTaskTypes() {
  GUIEx::PropertyTreeIteratorC document;
  Read(document);
  std::vector<TaskCfg> types;
  if (!QTN_ASSERT(document.SetKey("Installation.TaskTypes"))) return types;
  const auto get = [&](const char* name) { return document.GetValueAt(std::string("<xmlattr>.") + name); };
  for (int i = 0; i < document.GetItemCount(); ++i, document.Advance()) {
    TaskCfg type;
    long id = -1;
    get("id").ToLong(id);
    type.Id = int(id);
    type.Name = get("name");
    type.DefaultCode = get("code");
    for (const size_t who : Split<size_t>(get("signatures")))
      if (who >= 1 && who <= type.ReqSign.size()) type.ReqSign[who - 1] = true;
    const auto reports = Split<size_t>(get("reports"));
    for (size_t report = 0; report < type.Report.size(); ++report)
      type.Report[report] =
          FormatReportEntry(std::ranges::count(reports, report + 1) > 0, StringC(STYLE_SHEETS[report]));
    for (const std::string& option : Split<std::string>(get("options")))
      type.Options.set(option == "dxf"    ? TaskCfg::TO_CreateDxf
                       : option == "area" ? TaskCfg::TO_CreateArea
                                          : TaskCfg::TO_AttachRawJob);
    types.push_back(std::move(type));
  }
  return types;
}
}

ServiceContractS ReadServiceContract() {
  GUIEx::PropertyTreeIteratorC document;
  Read(document);
  const auto get = [&](const char* name) {
    return document.GetPathValue(std::string("Installation.Service.<xmlattr>.") + name);
  };
  return {StringC::FromUtf8(get("server")), StringC::FromUtf8(get("path")), get("interface"), get("targetNamespace"),
          get("dataNamespace")};
}

// ---- Reports

StringC FormatReportEntry(bool isUsed, const StringC& styleSheet) {
  return StringC::Formatted(L"U%d:%s", int(isUsed), styleSheet);
}

bool ParseReportEntry(const StringC& entry, bool& isUsed, StringC& styleSheet) {
  const int colon = entry.Find(L':');
  long use = 0;
  if (entry.IsEmpty() || entry.GetAt(0) != L'U' || colon < 2 || !entry.Mid(1, colon - 1).ToLong(use)) return false;
  isUsed = use != 0;
  styleSheet = entry.Mid(colon + 1);
  return !styleSheet.IsEmpty();
}

bool IsReportUsed(const StringC& entry) {
  bool isUsed = false;
  StringC styleSheet;
  return ParseReportEntry(entry, isUsed, styleSheet) && isUsed;
}

// ---- TaskTypesC

TaskTypesC::TaskTypesC() : m_types(ReadTaskTypes()) { Load(); }

TaskCfg TaskTypesC::Find(int id) const {
  const auto found = std::ranges::find(m_types, id, &TaskCfg::Id);
  return found == m_types.end() ? TaskCfg() : *found;
}

TaskCfg TaskTypesC::GetDefaults(int id) {
  const auto types = ReadTaskTypes();
  const auto found = std::ranges::find(types, id, &TaskCfg::Id);
  return found == types.end() ? TaskCfg() : *found;
}

bool TaskTypesC::Replace(const TaskCfg& changed) {
  const auto found = std::ranges::find(m_types, changed.Id, &TaskCfg::Id);
  if (!QTN_ASSERT(found != m_types.end())) return false;
  const TaskCfg former = std::exchange(*found, changed);
  if (Store()) return true;
  *found = former;
  return false;
}

// What is stored belongs to its id, wherever the installation lists that type now.
void TaskTypesC::Load() {
  CPI::ConfigSetArchiveC archive(JBC_APP_ID, ARCHIVE_Types);
  unsigned long version = 0;
  uint16_t count = 0;
  if (!archive.Open() || !archive.GetVersionNumber(&version) || version != VERSION_Types || !archive.Read(count))
    return;
  for (unsigned i = 0; i < count; ++i) {
    TaskCfg stored;
    int options = 0;
    bool isWhole = archive.Read(stored.Id);
    for (bool& sign : stored.ReqSign) isWhole = isWhole && archive.Read(sign);
    for (StringC& report : stored.Report) isWhole = isWhole && archive.Read(report);
    if (!isWhole || !archive.Read(options)) return;
    const auto type = std::ranges::find(m_types, stored.Id, &TaskCfg::Id);
    if (type == m_types.end()) continue;
    type->ReqSign = stored.ReqSign;
    type->Report = stored.Report;
    type->Options = std::bitset<4>(unsigned(options));
  }
}

bool TaskTypesC::Store() const {
  CPI::ConfigSetArchiveC archive(JBC_APP_ID, ARCHIVE_Types);
  archive.SetVersionNumber(VERSION_Types);
  archive.Write(uint16_t(m_types.size()));
  for (const TaskCfg& type : m_types) {
    archive.Write(type.Id);
    for (const bool sign : type.ReqSign) archive.Write(sign);
    for (const StringC& report : type.Report) archive.Write(report);
    archive.Write(int(type.Options.to_ulong()));
  }
  return QTN_ASSERT(archive.Store());
}
}
