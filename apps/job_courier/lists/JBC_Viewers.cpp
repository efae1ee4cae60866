#include "lists/JBC_Viewers.h"

#include "app/AppSystemInfo.h"
#include "brannlib/files/IO_Files.h"
#include "brannlib/files/IO_ReplaceFile.h"
#include "brannlib/run/Net_HttpClient.h"
#include "brannlib/run/UTLEx_Space.h"
#include "model/JBC_Messages.h"
#include "service/JBC_Commands.h"

namespace JBC {
namespace {
constexpr const wchar_t *BLANKS = L" \t\r\n", *FOLDER = L"JobCourier";
constexpr uint64_t LARGEST_DOCUMENT = 100 << 20;

// "a:Task_No": Task No
StringC FormatLabel(StringC element) {
  element = element.Mid(element.ReverseFind(L':') + 1);
  element.Replace(L"_", L" ");
  return element;
}

// What shows a document and runs nothing.
bool IsDocument(const StringC& name) {
  StringC extension = IO::Path::GetExtension(name);
  extension.MakeLower();
  static const std::set<StringC> harmless{L".pdf", L".jpg", L".png", L".txt", L".dxf"};
  return harmless.contains(extension);
}
}

void ShowDocument(const StringC& path) {
  if (!UTLEx::ShellOpen(path)) Refuse(M_JBC_NO_PROGRAM, IO::Path::GetFileName(path));
}

JsonPropertyTreeController::JsonPropertyTreeController(RowsT rows, std::vector<FieldS> fields, bool showsOthers)
    : m_rows(std::move(rows)),
      m_fields(std::move(fields)),
      m_showsOthers(showsOthers),
      m_page(AddDialog(1, std::make_unique<GUI::StandardDialogC>(), true)) {
  SetTextApplId(JBC_APP_ID);
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
}

void JsonPropertyTreeController::OnControllerActivated() {
  Refresh();
  ControllerC::OnControllerActivated();
}

void JsonPropertyTreeController::OnF4Pressed() {
  if (m_rows->StepBack()) Refresh();
}
void JsonPropertyTreeController::OnF5Pressed() {
  if (m_rows->Advance()) Refresh();
}

void JsonPropertyTreeController::ShowLine(size_t index, const StringC& label, const StringC& value) {
  if (index == m_lines.size()) {
    m_lines.push_back(m_page->AddCtrl(std::make_unique<GUI::ComboLineCtrlC>(GUI::ComboLineCtrlC::IC_String)));
    m_lines.back()->SetId(int(index) + 1);
    m_lines.back()->SetCtrlState(GUI::BaseCtrlC::CS_ReadOnly);
  }
  m_lines[index]->SetHidden(false);
  m_lines[index]->SetCaption(label);
  m_lines[index]->GetStringInputCtrl()->SetString(value);
}

void JsonPropertyTreeController::Refresh() {
  m_page->SetTitle(m_rows->GetElementStr());
  const auto children = m_rows->GetChildIterator();
  size_t shown = 0;
  for (const FieldS& field : m_fields) {
    if (!children->Find(m_rows->QualifyName(field.element))) continue;
    StringC value = children->GetValue();
    value.TrimRight(BLANKS);
    const int count = children->GetChildIterator()->GetItemCount();
    if (value.IsEmpty() && count > 0) value = StringC::Formatted(L"%d\u00a0", count);
    ShowLine(shown++, field.label.IsEmpty() ? FormatLabel(children->GetElementStr()) : field.label, value);
  }
  children->Reset();
  for (int i = 0; m_showsOthers && i < children->GetItemCount(); ++i, children->Advance()) {
    const std::string element = children->GetElementStr().ToUtf8(), name = element.substr(element.rfind(':') + 1);
    if (std::ranges::any_of(m_fields, [&](const FieldS& field) { return name == field.element; })) continue;
    ShowLine(shown++, FormatLabel(children->GetElementStr()), children->GetValue());
  }
  for (size_t i = shown; i < m_lines.size(); ++i) m_lines[i]->SetHidden(true);
  RemoveFunctionKey(GUI::FK4);
  RemoveFunctionKey(GUI::FK5);
  if (!m_rows->IsAtBegin()) SetFunctionKey(GUI::FK4, HostText(HOST_Previous), this);
  if (!m_rows->IsAtEnd()) SetFunctionKey(GUI::FK5, HostText(HOST_Next), this);
  RefreshFunctionKeys();
}

// ---- Tasks

JsonTaskViewerController::JsonTaskViewerController(GUIEx::PropertyTreeIteratorC& tasks)
    : JsonPropertyTreeController(RowsT(RowsT(), &tasks),  // the list's own position
                                 {{"Task_No", {}},
                                  {"Coordinates", Text(P_JBC_POINT_COUNT)},
                                  {"Attachments", Text(P_JBC_ATTACHMENT_COUNT)},
                                  {"Task_Date", {}},
                                  {"Survey_Due_Date", {}}},
                                 true) {
  SetFunctionKey(GUI::FK2, Text(K_JBC_POINTS), this);
  SetFunctionKey(GUI::FK3, Text(K_JBC_ATTACHMENTS), this);
}

JsonPropertyTreeController::RowsT JsonTaskViewerController::GetChildren(const char* container, const char* name) const {
  return GetRows().GetChildrens(GetRows().QualifyName(container), GetRows().QualifyName(name));
}

void JsonTaskViewerController::OnF2Pressed() {
  const RowsT points = GetChildren("Coordinates", "Point_ID");
  if (points->IsEmpty()) return;
  QTN_ASSERT(Run(CTL_TaskViewPoint, [&] {
    return std::make_unique<JsonPropertyTreeController>(points,
                                                        std::vector<FieldS>{{"Point_ID", HostText(HOST_PointId)},
                                                                            {"Point_X", HostText(HOST_Easting)},
                                                                            {"Point_Y", HostText(HOST_Northing)},
                                                                            {"Point_Z", HostText(HOST_Height)},
                                                                            {"Point_Type", HostText(HOST_Code)}},
                                                        false);
  }));
}

void JsonTaskViewerController::OnF3Pressed() {
  const RowsT documents = GetChildren("Attachments", "File_Name");
  if (documents->IsEmpty()) return;
  QTN_ASSERT(Run(CTL_TaskViewAttach, [&] { return std::make_unique<JsonAttachmentViewerController>(documents); }));
}

void JsonTaskViewerController::OnActiveControllerClosed(int id, int result) {
  ControllerC::OnActiveControllerClosed(id, result);
  RemoveController(id);
}

// ---- Documents

JsonAttachmentViewerController::JsonAttachmentViewerController(RowsT documents)
    : JsonPropertyTreeController(std::move(documents),
                                 {{"File_Name", Text(P_JBC_FILE_NAME)},
                                  {"DocumentName", Text(P_JBC_DOCUMENT_NAME)},
                                  {"DocumentNameAR", L" "},
                                  {"URL", Text(P_JBC_URL)},
                                  {"File_Type", Text(P_JBC_FILE_TYPE)},
                                  {"Description", Text(P_JBC_DESCRIPTION)}},
                                 false) {
  SetFunctionKey(GUI::FK3, Text(K_JBC_RUN_FILE), this);
}

// Name and address come from outside.
void JsonAttachmentViewerController::OnF3Pressed() {
  StringC url = GetField("URL"), name = GetField("File_Name");
  url.Trim(BLANKS);
  name.Trim(BLANKS);
  name.Replace(L"\\", L"/");
  name = IO::Path::NormalizeFileName(IO::Path::GetFileName(name));
  std::string host, path;
  unsigned port = 0;
  bool isSecure = false;
  if (!IsDocument(name) || !Net::HttpClient::SplitUrl(url.ToUtf8(), host, port, path, isSecure)) {
    Refuse(M_JBC_BAD_DOCUMENT);
    return;
  }
  if (!Ask(M_JBC_OPEN_DOCUMENT, host)) return;
  const StringC target = IO::Path::Combine(IO::Utils::GetDataFolder(ABL::AppSystemInfoC::eLocalMemory, FOLDER), name);
  IO::ReplaceFileC file(target);
  const AnswerS answer = RunExchange(Text(L_JBC_FETCHING), [&](PlotDesk& desk) {
    return desk.FetchDocument(url.ToUtf8(), file.GetPath().ToPath(), LARGEST_DOCUMENT);
  });
  if (answer.isCancelled) return;
  if (!answer.isDone || !file.Commit()) {
    Refuse(M_JBC_DOCUMENT_NOT_FETCHED);
    return;
  }
  ShowDocument(target);
}
}
