#include "lists/JBC_TaskEditor.h"

#include "app/SettingsPage.h"
#include "brannlib/files/IO_Files.h"
#include "brannlib/lists/GUIEx_VectorListIterator.h"
#include "gui/AppMgnt.h"
#include "gui/Menu.h"
#include "gui/TabbedDialog.h"
#include "lists/JBC_Viewers.h"
#include "model/JBC_Messages.h"
#include "report/JBC_Reporter.h"
#include "report/JBC_Signature.h"
#include "screens/Sketch.h"
#include "service/JBC_Commands.h"

namespace JBC {
namespace {
constexpr int LONGEST_Remark = 60;

struct LabelT : StringC {
  explicit LabelT(const Attachment& attachment) : StringC(GetAttachmentLabel(attachment.kind)) {
    if (IsEmpty()) *this += StringC::FromPath(attachment.path.filename());
  }
};

// Another job may have been chosen above it: the signature belongs to that of the task.
class SignatureSheetC : public ABL::SketchControllerC {
 public:
  explicit SignatureSheetC(AppModel& model) : m_model(model) {}
  void OnF1Pressed() override {
    if (m_model.MeasureInTaskJob()) SketchControllerC::OnF1Pressed();
  }

 private:
  AppModel& m_model;
};

std::unique_ptr<ABL::SettingsPageC> MakeRemarksPage(AppModel& model, bool isEditable) {
  auto page = std::make_unique<ABL::SettingsPageC>();
  for (int i = 0; i < TaskDbAccessor::REMARKS; ++i) {
    const int item = AppModel::MI_TaskRemarkLn1 + i;
    auto* line = page->AddText(
        i ? StringC() : Text(P_JBC_REMARKS), LONGEST_Remark, [&model, item] { return model.GetText(item); },
        [&model, item](const StringC& remark) { model.SetItemVal(item, remark); });
    if (!isEditable) line->SetCtrlState(GUI::BaseCtrlC::CS_ReadOnly);
  }
  page->AddRemark(Text(L_JBC_REMARKS_INFO));
  return page;
}
}

class TaskController::AttachmentsC : public GUIEx::VectorListIterator<Attachment, LabelT> {
 public:
  using VectorListIterator::VectorListIterator;
  bool GetElementImage(StringC& url) const override {
    const Attachment& attachment = GetElement();
    const wchar_t* icon = attachment.kind == AK_Drawing  ? L"AttDxf.png"
                          : attachment.kind == AK_Job    ? L"AttRawJob.png"
                          : IsReport(attachment.kind)    ? L"AttReport.png"
                          : !HasContent(attachment.path) ? L"AttMissing.png"
                                                         : nullptr;
    url = icon ? GUI::GetAppResourceUrl(JBC_APP_ID, icon) : StringC::FromPath(attachment.path);
    return true;
  }
};

TaskController::TaskController(AppModel& model, ModeT mode)
    : m_model(model), m_mode(mode), m_rows(std::make_unique<AttachmentsC>(&model.GetTask().Attachments)) {
  SetTextApplId(JBC_APP_ID);
  SetTitle(model.GetTask().Name);
  m_rows->Reset();
  const auto getCells = [this] {
    const Attachment& attachment = m_rows->GetElement();
    const auto date = FormatDateAndTime(
        HasContent(attachment.path) ? IO::File::GetLastWriteTime(StringC::FromPath(attachment.path)) : 0);
    return std::vector<StringC>{LabelT(attachment), date[0], date[1]};
  };
  auto table = std::make_unique<TaskTablePage>(
      *m_rows, TaskTablePage::LayoutS{
                   .titles = {HostText(HOST_Name), Text(MD_JBC_TASK_CREATION_DATE), Text(MD_JBC_TASK_CREATION_TIME)},
                   .views = {{0, 1, 2}},
                   .getCells = getCells});
  m_table = GetTabbedDialog()->AddPage(std::move(table), Text(TT_JBC_ATTACHMENTS));
  GetTabbedDialog()->AddPage(MakeRemarksPage(model, mode != Display), Text(TT_JBC_REMARKS));
  m_onTable.Attach(m_table->GetTable()->GetSubject());
  m_onAppClosed.Attach(GUI::AppMgntC::Instance()->GetAppClosedSubject());
}

TaskController::~TaskController() = default;

void TaskController::OnInitController() {
  TabbedControllerC::OnInitController();
  UpdateKeys();
}

void TaskController::OnTabChange(int newPage, int oldPage) {
  TabbedControllerC::OnTabChange(newPage, oldPage);
  UpdateKeys();
}

void TaskController::UpdateKeys() {
  SetFunctionKey(GUI::FK1,
                 m_mode == Send     ? Text(K_JBC_SEND)
                 : m_mode == Reject ? Text(K_JBC_REJECT)
                                    : HostText(HOST_Continue),
                 this);
  RemoveFunctionKey(GUI::FK5);
  if (GetTabbedDialog()->GetActivePage() == PAGE_Attachments && !m_rows->IsEmpty()) {
    const Attachment& attachment = m_rows->GetElement();
    const bool isEditable = m_mode != Display;
    if (IsSignature(attachment.kind) && isEditable)
      SetFunctionKey(GUI::FK5, Text(K_JBC_SIGNATURE), this);
    else if (HasContent(attachment.path) ||
             (isEditable && (attachment.kind == AK_Drawing || IsReport(attachment.kind))))
      SetFunctionKey(GUI::FK5, Text(K_JBC_VIEW_REPORT), this);
  }
  RefreshFunctionKeys();
}

void TaskController::Refresh() {
  const size_t row = m_rows->GetIndex();
  m_rows->Reset();
  m_rows->SetIndex(row);
  m_table->Reload();
  UpdateKeys();
}

// Data management may have taken points or pictures away.
void TaskController::OnAppClosed(int appId, int) {
  if (appId == JBC_APP_ID || !m_model.IsTaskActivated()) return;
  if (m_model.UpdateStaked() && m_mode != Display) m_model.StoreDbTask();  // the list counts them
  m_model.BuildAttachmentList();
  Refresh();
}

// ---- The key of an attachment

void TaskController::OnF5Pressed() {
  Attachment& attachment = m_rows->GetElement();
  const bool isEditable = m_mode != Display;
  if (IsSignature(attachment.kind) && isEditable)
    StartSignature(attachment.kind);
  else if (isEditable && (attachment.kind == AK_Drawing || IsReport(attachment.kind)))
    MakeAndShow(attachment);
  else if (HasContent(attachment.path))
    ShowDocument(StringC::FromPath(attachment.path));
}

void TaskController::MakeAndShow(Attachment& attachment) {
  if (!m_model.MeasureInTaskJob()) return;
  Reporter reporter(m_model);
  std::filesystem::path path;
  const bool isMade = attachment.kind == AK_Drawing
                          ? reporter.ExportDxf(path)
                          : reporter.CreateReport(path, m_model.GetReportStylesheet(attachment.kind), attachment.kind);
  if (!isMade) {
    Refuse(M_JBC_NOT_MADE, GetAttachmentLabel(attachment.kind));
    return;
  }
  attachment.path = path;
  Refresh();
  ShowDocument(StringC::FromPath(path));
}

void TaskController::StartSignature(int kind) {
  if (!m_model.MeasureInTaskJob()) return;
  m_signature = kind;
  m_newestImage = FindNewestImage(*m_model.GetTaskJob());
  QTN_ASSERT(Run(CTL_FieldSketch, [&] {
    auto sheet = std::make_unique<SignatureSheetC>(m_model);
    sheet->SetTitle(GetAttachmentLabel(kind));
    QTN_ASSERT(SetSignatureTemplate(*sheet));
    return sheet;
  }));
}

void TaskController::OnActiveControllerClosed(int id, int result) {
  TabbedControllerC::OnActiveControllerClosed(id, result);
  RemoveController(id);
  if (id != CTL_FieldSketch || result != GUI::EC_KEY_CONT) return;
  Attachment signature{.kind = m_signature};
  if (StoreSignature(*m_model.GetTaskJob(), m_newestImage, signature))
    m_model.GetTask().SetAttachment(signature);
  else
    Refuse(M_JBC_SIGNATURE_NOT_KEPT);
  Refresh();
}

// Who leaves to fetch somebody who signs keeps his remarks. Why a task would have been given back is none of them.
bool TaskController::ConfirmClose(bool esc) {
  if (m_mode != Display) GetTabbedDialog()->UpdateData();
  if (m_mode == Send) m_model.StoreDbTask();
  return TabbedControllerC::ConfirmClose(esc);
}

// ---- Back to the office

bool TaskController::IsSigned() {
  const auto& attachments = m_model.GetTask().Attachments;
  const auto required = m_model.GetCurrentTaskCfg().ReqSign;
  for (size_t i = 0; i < required.size(); ++i) {
    const int kind = AK_Signature1 + int(i);
    const Attachment* signature = m_model.GetTask().FindAttachment(kind);
    if (!required[i] || (signature && HasContent(signature->path))) continue;
    GetTabbedDialog()->SetActivePage(PAGE_Attachments);
    if (signature) m_rows->SetIndex(size_t(signature - attachments.data()));
    m_table->Reload();
    UpdateKeys();
    return Refuse(M_JBC_ERR_MISSING_SIGNATURE, GetAttachmentLabel(kind));
  }
  return true;
}

void TaskController::OnF1Pressed() {
  if (!QTN_ASSERT(m_model.IsTaskActivated())) return;
  GetTabbedDialog()->UpdateData();
  bool isDone = true;
  if (m_mode == Send)
    isDone = IsSigned() && CmdSendTask(m_model).Execute();
  else if (m_mode == Reject)
    isDone = Ask(M_JBC_CONFIRM_TASK_REJECT) && CmdRejectTask(m_model).Execute();
  else
    m_model.StoreDbTask();
  if (isDone)
    Close(GUI::EC_KEY_CONT);
  else
    Refresh();
}
}
