#include "files/DataJob.h"

#include "app/AppSystemInfo.h"
#include "base/Log.h"
#include "base/TestHost.h"
#include "gui/Progress.h"

namespace RCL {
using InfoT = ABL::AppSystemInfoC;

DataJobFilesC::DataJobFilesC(const char* folder, const char* extension, ReadT read)
    : m_folder(folder), m_extension(extension), m_read(std::move(read)) {
  auto observer = std::make_shared<OBS::ObserverC>([this](int mode, int isClosing) {
    if (mode != InfoT::JM_DataJob) return;
    if (isClosing)
      Clear();
    else
      Update();
  });
  observer->Attach(InfoT::Instance()->GetSubject());
  m_observer = observer;
  BSS::TestHostC::AtReset([this] { Clear(); });
}

void DataJobFilesC::Clear() {
  if (m_job.empty()) return;
  m_job.clear();
  m_read({});
}

void DataJobFilesC::Update() {
  const auto* info = InfoT::Instance()->GetJobInfo(InfoT::JM_DataJob);
  const auto path = info ? info->GetPath() : std::filesystem::path();
  if (path == m_job || m_isReading) return;
  Clear();
  auto* job = InfoT::Instance()->GetJobDatabase(InfoT::JM_DataJob);
  if (!job) return;
  m_job = path;
  std::vector<std::filesystem::path> files;
  std::error_code error;
  for (const auto& entry : std::filesystem::directory_iterator(
           (job->GetPath() + job->GetJob()->GetSubFolder()).ToPath() / m_folder, error)) {
    StringC extension = StringC::FromPath(entry.path().extension());
    extension.MakeLower();
    if (extension == StringC(m_extension)) files.push_back(entry.path());
  }
  if (files.empty()) return;
  std::sort(files.begin(), files.end());
  const GUI::BusyC busy;
  m_isReading = true;
  try {
    m_read(files);
  } catch (const std::bad_alloc&) {
    m_read({});
    LOG::ChannelC::Get("Design").Write(LOG::Error, "%s: too large for this device", m_folder);
  }
  m_isReading = false;
}
}
