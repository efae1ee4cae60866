#include "cloud/WPX_CloudUploader.h"

#include <boost/property_tree/info_parser.hpp>
#include <boost/property_tree/ptree.hpp>
#include <fstream>

#include "WPX_Texts.h"
#include "base/Clock.h"
#include "base/Cloud.h"
#include "base/Zeta.h"
#include "brannlib/files/IO_Files.h"
#include "brannlib/files/IO_ReplaceFile.h"
#include "brannlib/run/UTLEx_ThisApp.h"
#include "gui/Message.h"
#include "results/WPX_ActivityLog.h"

namespace WPX {
namespace {
namespace fs = std::filesystem;
namespace pt = boost::property_tree;
constexpr const char *NODE_Services = "Services", *KEY_Alarm = "Alarm";
constexpr const wchar_t *FILE_Index = L"index.info", *FOLDER_Sending = L"Sending";
constexpr unsigned SHORTEST_LIMIT = 300, SLOWEST_LINE = 3430;  // seconds, bytes a second

LOG::ChannelC& Log() { return UTLEx::ThisAppC::Log(); }

// "[24010207000012]": UTC to a hundredth of a second, so that names sort by time.
StringC MakeUniqueId(double utc) {
  int year, month, day, hour, minute;
  double second;
  ZETA::MjdToCalendar(utc, year, month, day, hour, minute, second);
  const int hundredths = std::min(int(second * 100), 5999);
  return StringC::Formatted(L"[%02d%02d%02d%02d%02d%02d%02d]", year % 100, month, day, hour, minute, hundredths / 100,
                            hundredths % 100);
}

StringC GetUniqueId(const StringC& name) {
  const int end = name.Find(L']');
  return name.GetLength() && name.GetAt(0) == L'[' && end > 2 ? name.Left(end + 1) : StringC();
}

double GetTime(const StringC& uniqueId) {
  int year, month, day, hour, minute, second;
  return std::sscanf(uniqueId.ToAscii().c_str(), "[%2d%2d%2d%2d%2d%2d", &year, &month, &day, &hour, &minute, &second) ==
                 6
             ? ZETA::CalendarToMjd(2000 + year, month, day, hour, minute, second)
             : 0;
}

// Values stand between quotation marks: those within them, and line feeds, are written as numbers.
std::string Escape(const StringC& value) {
  std::string escaped;
  for (const char c : value.ToUtf8())
    escaped +=
        c == '"' || c == '%' || static_cast<unsigned char>(c) < ' ' ? StrFormatA("%%%02X", int(c)) : std::string(1, c);
  return escaped;
}

StringC Unescape(std::string_view text) {
  std::string value;
  for (size_t i = 0; i < text.size(); ++i) {
    const bool isNumber = text[i] == '%' && i + 2 < text.size();
    value += isNumber ? char(std::strtol(std::string(text.substr(i + 1, 2)).c_str(), nullptr, 16)) : text[i];
    if (isNumber) i += 2;
  }
  return StringC::FromUtf8(value);
}

// Err:503 FileName:<Dam.html> Subject:"Results" Alarm:"1"
std::string FormatEntry(const Upload& upload) {
  std::string text = "Err:" + std::to_string(upload.Result) + " FileName:<" + upload.GetName().ToUtf8() + ">";
  for (const auto& [key, value] : upload.Metadata) text += " " + key + ":\"" + Escape(value) + '"';
  if (upload.IsAlarm) text += std::string(" ") + KEY_Alarm + ":\"1\"";
  return text;
}

void ReadEntry(std::string_view text, Upload& upload) {
  if (text.starts_with("Err:")) upload.Result = std::atoi(text.data() + 4);
  const size_t name = text.find('>');
  for (size_t at = name; at != text.npos && at + 2 < text.size();) {
    const size_t colon = text.find(":\"", at), end = text.find('"', colon == text.npos ? colon : colon + 2);
    if (end == text.npos) break;
    const std::string key(text.substr(at + 2, colon - at - 2));
    const StringC value = Unescape(text.substr(colon + 2, end - colon - 2));
    if (key == KEY_Alarm)
      upload.IsAlarm = true;
    else
      upload.Metadata[key] = value;
    at = end;
  }
}

// The receiver is to see the file's own name. A second name costs no room; where there is none, a copy does.
bool Provide(const StringC& file, const StringC& as) {
  std::error_code error;
  fs::create_directories(as.ToPath().parent_path(), error);
  fs::remove(as.ToPath(), error);
  fs::create_hard_link(file.ToPath(), as.ToPath(), error);
  return !error || IO::File::Copy(file, as, true);
}

// Lines for somebody who stands beside it.
void TellSending(const Upload& upload) {
  struct TextsS {
    const char* service;
    TextTokenT first, again;
  };
  constexpr TextsS texts[] = {{SERVICE_Vigil, I_WPX_SENDING_TO_VIGIL, L_WPX_SENDING_QUEUE_VIGIL},
                              {SERVICE_Mail, I_WPX_SENDING_TO_MAIL, L_WPX_SENDING_QUEUE_EMAIL},
                              {SERVICE_Strongbox, I_WPX_SENDING_TO_STRONGBOX, L_WPX_SENDING_QUEUE_STRONGBOX}};
  const auto* found = std::ranges::find(texts, upload.Service, &TextsS::service);
  if (found != std::end(texts)) GUI::ShowInfo(Text(upload.Result == UR_NotTried ? found->first : found->again));
}
void TellFailure(const Upload& upload, int result) {
  if (result == UR_Offline)
    GUI::ShowInfo(Text(I_WPX_NO_INTERNET));
  else if (result == UR_Refused && upload.Service == SERVICE_Strongbox)
    GUI::ShowInfo(Text(I_WPX_NO_STRONGBOX_NOAUTH));
}

bool IsAway(int result) { return result <= 0 || result == 408 || result == UR_Refused || result == UR_Offline; }
}

CloudService::~CloudService() = default;

StringC Upload::GetName() const {
  const StringC name = IO::Path::GetFileName(File);
  return name.Mid(GetUniqueId(name).GetLength());
}

CloudUploader::CloudUploader() = default;

// ---- What waits

StringC CloudUploader::GetServiceFolder(const std::string& service) const {
  return IO::Path::Combine(m_folder, StringC(service));
}

void CloudUploader::SetCacheFolder(const StringC& folder) {
  if (m_folder == folder) return;
  m_folder = folder;
  Read();
}

// The files themselves say what waits; the index adds what is sent along with them.
void CloudUploader::Read() {
  pt::ptree index;
  try {
    std::ifstream file(IO::Path::Combine(m_folder, FILE_Index).ToPath());
    if (file) pt::read_info(file, index);
  } catch (const pt::ptree_error& error) {
    Log().Write(LOG::Error, "Outbox: %s", error.what());
    index.clear();
  }
  m_pending.clear();
  for (const char* service : {SERVICE_Vigil, SERVICE_Mail, SERVICE_Strongbox})
    for (const StringC& file : IO::Directory::GetFiles(GetServiceFolder(service), L"[*")) {
      Upload upload{.Service = service, .File = file, .Metadata = {}};
      const StringC id = GetUniqueId(IO::Path::GetFileName(file));
      if (id.IsEmpty()) continue;
      upload.TimeUtc = GetTime(id);
      const pt::ptree::path_type path(std::string(NODE_Services) + '|' + service + '|' + id.ToUtf8(), '|');
      ReadEntry(index.get(path, std::string()), upload);
      if (upload.Result == UR_Delivered && IO::File::Delete(file)) continue;  // it could not be deleted then
      m_pending.push_back(std::move(upload));
    }
}

bool CloudUploader::WriteIndex() const {
  try {
    pt::ptree index;
    pt::ptree& services = index.add_child(NODE_Services, {});
    for (const Upload& upload : m_pending) {
      const pt::ptree::path_type service(upload.Service, '|');
      if (!services.get_child_optional(service)) services.add_child(service, {});
      services.get_child(service).push_back(
          {GetUniqueId(IO::Path::GetFileName(upload.File)).ToUtf8(), pt::ptree(FormatEntry(upload))});
    }
    IO::ReplaceFileC file(IO::Path::Combine(m_folder, FILE_Index));
    {
      std::ofstream out(file.GetPath().ToPath());
      pt::write_info(out, index);
      if (!out.flush()) return false;
    }
    return file.Commit();
  } catch (const std::exception& error) {
    Log().Write(LOG::Error, "Outbox: %s", error.what());
    return false;
  }
}

std::vector<Upload> CloudUploader::GetPending(const std::string& service) const {
  std::vector<Upload> pending;
  for (const Upload& upload : m_pending)
    if (service.empty() || upload.Service == service) pending.push_back(upload);
  std::ranges::stable_sort(pending, {}, [](const Upload& upload) { return IO::Path::GetFileName(upload.File); });
  return pending;
}

bool CloudUploader::Enqueue(const Upload& upload) {
  Upload waiting = upload;
  waiting.TimeUtc = BSS::ClockC::Instance().NowUtc();
  waiting.Result = UR_NotTried;
  const StringC folder = GetServiceFolder(upload.Service), name = IO::Path::GetFileName(upload.File);
  constexpr double hundredth = 0.01 / 86400;
  for (double time = waiting.TimeUtc;; time += hundredth) {
    const StringC id = MakeUniqueId(time);
    if (!IO::Directory::GetFiles(folder, id + L"*").empty()) continue;
    waiting.File = IO::Path::Combine(folder, id + name);
    break;
  }
  if (!IO::Directory::CreateDirectory(folder) || !IO::File::Move(upload.File, waiting.File)) {
    Log().Write(LOG::Error, "'%s' does not get into the outbox", upload.File);
    return false;
  }
  m_pending.push_back(std::move(waiting));
  WriteIndex();  // on a full card the file waits all the same
  SendPending();
  return true;
}

bool CloudUploader::Remove(const Upload& upload) {
  if (upload.File == m_current || !IO::File::Delete(upload.File)) return false;
  std::erase_if(m_pending, [&](const Upload& other) { return other.File == upload.File; });
  m_wanted.erase(upload.File);
  WriteIndex();
  return true;
}

// ---- On its way

void CloudUploader::AddService(std::unique_ptr<CloudService> service) {
  std::erase_if(m_services, [&](const auto& other) { return std::string(other->GetId()) == service->GetId(); });
  m_services.push_back(std::move(service));
}

CloudService* CloudUploader::FindService(const std::string& id) const {
  const auto found = std::ranges::find_if(m_services, [&](const auto& service) { return service->GetId() == id; });
  return found == m_services.end() ? nullptr : found->get();
}

void CloudUploader::SendPending() { SendPending(m_pending); }

void CloudUploader::SendPending(const std::vector<Upload>& uploads) {
  for (const Upload& upload : uploads) m_wanted.insert(upload.File);
  if (IsSending()) return;  // it goes on with these
  m_silent.clear();
  SendNext();
}

void CloudUploader::Cancel() {
  m_wanted.clear();
  m_work.Cancel();
}

void CloudUploader::SendNext() {
  const Upload* next = nullptr;
  const std::vector<Upload> pending = GetPending();
  for (const Upload& upload : pending) {
    const CloudService* service = FindService(upload.Service);
    if (upload.Result == UR_Delivered || !service || !m_wanted.contains(upload.File) ||
        m_silent.contains(upload.Service))
      continue;
    if (!next || (upload.IsAlarm && !next->IsAlarm)) next = &upload;
  }
  if (!next) {
    m_wanted.clear();
    m_subject.Notify(RESULT_RoundEnded, int(m_pending.size()));
    return;
  }
  m_wanted.erase(next->File);
  Upload sent = *next;
  sent.File = IO::Path::Combine(IO::Path::Combine(m_folder, FOLDER_Sending), next->GetName());
  m_current = next->File;
  if (!FindService(next->Service)->IsReady()) return OnSent(next->File, UR_Refused);  // said once in each round
  if (!Provide(next->File, sent.File)) return OnSent(next->File, UR_Failed);
  Log().Write(LOG::Detail, "Sending '%s' by %s", sent.GetName(), sent.Service);
  TellSending(*next);
  const uint64_t seconds = IO::File::GetSize(sent.File) / SLOWEST_LINE;
  m_work.Start(
      FindService(next->Service)->Prepare(sent),
      [this, file = next->File, copy = sent.File](int result) {
        IO::File::Delete(copy);
        OnSent(file, result);
      },
      unsigned(std::max<uint64_t>(seconds, SHORTEST_LIMIT)));
}

void CloudUploader::OnSent(const StringC& file, int result) {
  m_current.Empty();
  const auto upload = std::ranges::find(m_pending, file, &Upload::File);
  if (upload != m_pending.end()) {
    upload->Result = std::max(result, int(UR_NotTried));
    const bool isKept = upload->Service == SERVICE_Mail && result == UR_Delivered && !Cloud::HasMailServer();
    ActivityLog::Write(upload->Service, result == UR_NotTried ? int(UR_Offline) : result,
                       isKept ? Text(L_MAIL_KEPT, upload->GetName()) : upload->GetName());
    TellFailure(*upload, result);
    if (IsAway(result)) m_silent.insert(upload->Service);
    if (result == UR_Delivered && IO::File::Delete(file)) m_pending.erase(upload);
    WriteIndex();
  }
  m_subject.Notify(std::max(result, 0), int(m_pending.size()));
  if (!IsSending()) SendNext();
}
}
