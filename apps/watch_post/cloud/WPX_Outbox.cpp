#include "cloud/WPX_Outbox.h"

#include "WPX_Texts.h"
#include "brannlib/files/IO_Files.h"
#include "brannlib/run/GUIEx_Util.h"
#include "cloud/WPX_CloudServices.h"
#include "gui/Menu.h"
#include "gui/Message.h"
#include "gui/ValueText.h"
#include "schedule/WPX_Time.h"

namespace WPX {
namespace {
using BoxT = GUI::MessageDialogC;
constexpr int MSG_NotSent = 9999, MSG_Delete = 9998;
}

UploadQueueController::UploadQueueController(CloudUploader& uploader, const std::string& service)
    : m_uploader(uploader), m_service(service) {
  SetTextApplId(WPX_APP_ID);
  SetTitle(Text(T_WPX_OUTBOX));
  const std::vector<StringC> titles{HostText(HOST_File), HostText(HOST_Date), HostText(HOST_Time), HostText(HOST_Size),
                                    Text(MD_WPX_ERROR)};
  const LongTablePage::RowsS rows{[this](int row) { return m_files[size_t(row)].GetName(); },
                                  [this](int row) { return GetCells(m_files[size_t(row)]); }};
  m_table =
      AddDialog(1, std::make_unique<LongTablePage>(titles, std::vector<std::vector<int>>{{0, 1, 2, 3, 4}}, rows), true);
  m_table->SetCheckable();
  m_table->SetRowIcons([this](int row) {
    const bool isTried = m_files[size_t(row)].Result != UR_NotTried;
    return GUI::GetAppResourceUrl(WPX_APP_ID, isTried ? L"SendFoul.svg" : L"SendValid.svg");
  });
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  Refresh();
  m_onSent.Attach(uploader.GetSubject());
  m_onTable.Attach(m_table->GetList().GetSubject());
}

// Files go while the user looks on: mark and ticks stay with theirs.
void UploadQueueController::Refresh() {
  int selected = m_table->GetSelected();
  const StringC marked = selected < 0 ? StringC() : m_files[size_t(selected)].File;
  const std::vector<Upload> ticked = HasTicks() ? GetChosen() : std::vector<Upload>();
  m_files = m_uploader.GetPending(m_service);
  m_table->SetRowCount(int(m_files.size()));
  for (int row = 0; row < int(m_files.size()); ++row) {
    const StringC& file = m_files[size_t(row)].File;
    if (file == marked) selected = row;
    m_table->Tick(row, std::ranges::find(ticked, file, &Upload::File) != ticked.end());
  }
  m_table->Select(std::max(selected, 0));
  ShowKeys();
}

TablePage::RowT UploadQueueController::GetCells(const Upload& file) const {
  const double local = UtcToLocal(file.TimeUtc);
  return {GUI::Date2String(local), GUI::Time2String(local),
          GUIEx::FileSizeToString_IEC(IO::File::GetSize(file.File), 1), GetUploadReason(file.Result)};
}

bool UploadQueueController::HasTicks() const {
  for (int row = 0; row < int(m_files.size()); ++row)
    if (m_table->IsTicked(row)) return true;
  return false;
}

std::vector<Upload> UploadQueueController::GetChosen() const {
  std::vector<Upload> chosen;
  const bool hasTicks = HasTicks();
  for (int row = 0; row < int(m_files.size()); ++row)
    if (hasTicks ? m_table->IsTicked(row) : row == m_table->GetSelected()) chosen.push_back(m_files[size_t(row)]);
  return chosen;
}

void UploadQueueController::ShowKeys() {
  const std::pair<int, StringC> keys[] = {{GUI::FK3, Text(K_WPX_SEND)},
                                          {GUI::SHFK4, HostText(HOST_Delete)},
                                          {GUI::SHFK6, HostText(HasTicks() ? HOST_None : HOST_All)}};
  for (const auto& [key, text] : keys) {
    if (m_files.empty())
      RemoveFunctionKey(key);
    else
      SetFunctionKey(key, text, this);
  }
  RefreshFunctionKeys();
}

void UploadQueueController::OnF3Pressed() {
  if (m_service == SERVICE_Strongbox && !SignInToDrive()) return;
  m_isAsked = true;
  GUI::ShowInfo(Text(I_WPX_UPLOADING_TO_CLOUD));
  m_uploader.SendPending(GetChosen());
}

void UploadQueueController::OnSent(int result, int) {
  Refresh();
  if (result >= 0 && result != UR_Delivered && std::exchange(m_isAsked, false))
    BSS::EventQueueC::Ui().Post([hasNoAccount = m_service == SERVICE_Mail && result == UR_Refused, result] {
      hasNoAccount ? GUI::ShowHostMessage(MESSAGE_NoMailAccount)
                   : GUI::ShowMessage(BoxT::MT_Warning, MSG_NotSent, GetUploadErrorText(result));
    });
}

void UploadQueueController::OnSHF4Pressed() {
  const std::vector<Upload> chosen = GetChosen();
  const bool isAll = chosen.size() == m_files.size() && chosen.size() > 1;
  if (isAll && !GUI::Ask(MSG_Delete, Text(M_WPX_DELETE_OUTBOX))) return;
  for (const Upload& file : chosen) m_uploader.Remove(file);
  Refresh();
}

void UploadQueueController::OnSHF6Pressed() {
  const bool tick = !HasTicks();
  for (int row = 0; row < int(m_files.size()); ++row) m_table->Tick(row, tick);
  m_table->RefreshControls();
  ShowKeys();
}
}
