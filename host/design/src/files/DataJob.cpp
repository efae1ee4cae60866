#include "files/DataJob.h"

#include <future>

#include "app/AppSystemInfo.h"
#include "base/Log.h"
#include "base/Queue.h"
#include "base/TestHost.h"
#include "design/JobFiles.h"
#include "gui/Message.h"
#include "gui/Progress.h"

namespace RCL {
using InfoT = ABL::AppSystemInfoC;

namespace {
int s_paintings = 0;
StringC s_unread;  // a line for each

std::filesystem::path GetDataJob() {
  const auto* info = InfoT::Instance()->GetJobInfo(InfoT::JM_DataJob);
  return info ? info->GetPath() : std::filesystem::path();
}
}
PaintingC::PaintingC() { ++s_paintings; }
PaintingC::~PaintingC() { --s_paintings; }

DataJobFilesC::DataJobFilesC(const char* folder, const char* extension, ReadT read)
    : m_folder(folder), m_extension(extension), m_read(std::move(read)) {
  auto observer = std::make_shared<OBS::ObserverC>([this](int mode, int isClosing) {
    if (mode == InfoT::JM_DataJob && (isClosing || GetDataJob() != m_job || Find() != m_files)) Clear();
  });
  observer->Attach(InfoT::Instance()->GetSubject());
  m_observer = observer;
  BSS::TestHostC::AtReset([this] {
    Clear();
    m_isPosted = false;
  });
}

DataJobFilesC::FilesT DataJobFilesC::Find() const {
  FilesT files;
  auto* job = InfoT::Instance()->GetJobDatabase(InfoT::JM_DataJob);
  if (!job) return files;
  const auto is = [](const std::filesystem::path& name, const char* wanted) {  // "IFC" is as good as "Ifc"
    return StringC::FromPath(name).Compare(StringC(wanted), false) == 0;
  };
  std::error_code error;
  for (const auto& folder :
       std::filesystem::directory_iterator((job->GetPath() + job->GetJob()->GetSubFolder()).ToPath(), error)) {
    if (!is(folder.path().filename(), m_folder)) continue;
    for (const auto& entry : std::filesystem::directory_iterator(folder, error)) {
      if (is(entry.path().extension(), m_extension)) files[entry.path()] = entry.last_write_time(error);
    }
  }
  return files;
}

void DataJobFilesC::Clear() {
  if (m_job.empty()) return;
  m_job.clear();
  m_read({}, {})();
}

void DataJobFilesC::Update() {
  const auto path = GetDataJob();
  if (path == m_job || m_isReading) return;
  if (s_paintings > 0) {
    if (std::exchange(m_isPosted, true)) return;
    return BSS::EventQueueC::Ui().Post([this] {
      m_isPosted = false;
      Update();
    });
  }
  Clear();
  if (!InfoT::Instance()->GetJobDatabase(InfoT::JM_DataJob)) return;
  m_job = path;
  m_files = Find();
  if (m_files.empty()) return;
  std::vector<std::filesystem::path> files;
  for (const auto& [file, time] : m_files) files.push_back(file);
  m_isReading = true;
  Read(files);
  m_isReading = false;
}

void DataJobFilesC::TellUnread(const std::filesystem::path& file, const std::string& reason) {
  const StringC text = StringC::FromPath(file.filename()) + L": " + StringC::FromUtf8(reason);
  LOG::ChannelC::Get("Design").Write(LOG::Error, "%s", text);
  s_unread += s_unread.IsEmpty() ? text : L"\n" + text;
}

void DataJobFilesC::Read(const std::vector<std::filesystem::path>& files) {
  s_unread.Empty();
  std::atomic<double> done = 0;
  std::atomic<bool> isCancelled = false;
  auto work = std::async(std::launch::async, [&] {
    return m_read(files, [&](double part) {
      done = part;
      return !isCancelled;
    });
  });
  GUI::BusyC busy;
  GUI::ProgressDialogC box;
  box.ShowCancelKey(true);
  box.SetText(StringC::FromPath(files.size() == 1 ? files[0].filename() : std::filesystem::path(m_folder)));
  const auto shown = std::chrono::steady_clock::now() + std::chrono::seconds(1);
  while (work.wait_for(std::chrono::milliseconds(50)) == std::future_status::timeout) {
    if (std::chrono::steady_clock::now() < shown) continue;
    busy.Pause();
    box.SetProgress(int(100 * done));
    if (box.IsAborted()) isCancelled = true;
  }
  try {
    const auto show = work.get();
    (isCancelled ? m_read({}, {}) : show)();
    if (isCancelled) m_files.clear();
    if (isCancelled) LOG::ChannelC::Get("Design").Write(LOG::Info, "%s: the user has cancelled", m_folder);
  } catch (const std::exception& error) {
    const bool isTooLarge = dynamic_cast<const std::bad_alloc*>(&error);
    m_read({}, {})();
    TellUnread(m_folder, isTooLarge ? "Too large for this device" : error.what());
  }
  box.Close(0);  // the page is painted again, with what was read
  if (isCancelled || s_unread.IsEmpty()) return;
  BSS::EventQueueC::Ui().Post([text = s_unread] { GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, 0, text); });
}
}
