#include "service/JBC_PlotDesk.h"

#include <unistd.h>

#include <fstream>
#include <sstream>

#include "app/AppSystemInfo.h"
#include "base/Cpi.h"
#include "base/Platform.h"
#include "base/SafeFile.h"
#include "brannlib/files/IO_Files.h"
#include "brannlib/run/Net_HttpClient.h"
#include "model/JBC_Installation.h"
#include "model/JBC_Messages.h"
#include "model/JBC_TaskList.h"
#include "service/JBC_SoapRequest.h"

namespace JBC {
namespace {
constexpr const char* AGENT = "Orrin-JobCourier";
constexpr const char *SETTINGS = "JobCourier", *SETTING_Port = "JobCourier_INET_PORT",
                     *SETTING_Log = "JobCourier_INET_LOG_ON",
                     *SETTING_Simulate = "JobCourier_SIMULATE_SEND_ON";  // for developers, in the device's registry
#ifdef VIREO_SANITIZE
constexpr bool IS_TEST_BUILD = true;
#else
constexpr bool IS_TEST_BUILD = false;  // no switch of a user's device says "sent" of what never left it
#endif
constexpr const wchar_t* THIS_DEVICE = L"127.0.0.1";
constexpr uint64_t LARGEST_ANSWER = 64 << 20;
constexpr int MOST_REDIRECTS = 5;
constexpr int STATUS_Ok = 200, STATUS_NoLogin = 401, STATUS_Forbidden = 403, STATUS_NoProxyLogin = 407;

// Takes so many bytes and no more.
class LimitedBufC : public std::streambuf {
 public:
  LimitedBufC(std::streambuf* target, uint64_t room) : m_target(*target), m_room(room) {}

 protected:
  std::streamsize xsputn(const char* bytes, std::streamsize count) override {
    if (uint64_t(count) > m_room) return 0;
    m_room -= uint64_t(count);
    return m_target.sputn(bytes, count);
  }
  int_type overflow(int_type c) override {
    const char byte = traits_type::to_char_type(c);
    return xsputn(&byte, 1) == 1 ? c : traits_type::eof();
  }
  int sync() override { return m_target.pubsync(); }

 private:
  std::streambuf& m_target;
  uint64_t m_room;
};

// A file that only this program can read, and that is gone with it.
class PrivateFileC {
 public:
  explicit PrivateFileC(const std::filesystem::path& folder) {
    std::string path = (folder / "envelope").string() + std::string(6, 'X');
    const int file = mkstemp(path.data());
    if (file < 0) return;
    close(file);
    m_stream.open(path, std::ios::in | std::ios::out | std::ios::binary | std::ios::trunc);
    unlink(path.c_str());
  }
  std::fstream& GetStream() { return m_stream; }

 private:
  std::fstream m_stream;
};

// Where a server says that the document of that address lies now. "": nowhere, or where others could read it.
std::string ResolveLocation(const std::string& address, const std::string& location) {
  const size_t host = address.find("//") + 2, path = std::min(address.find_first_of("/?#", host), address.size());
  const std::string next = location.starts_with("//")  ? address.substr(0, host - 2) + location
                           : location.starts_with('/') ? address.substr(0, path) + location
                                                       : location;
  return address.starts_with("https:") && !next.starts_with("https:") ? std::string() : next;
}

std::string GetLocalName(const StringC& element) {
  const std::string name = element.ToUtf8();
  return name.substr(name.rfind(':') + 1);
}

class PlotDeskSoap : public PlotDesk, GUIEx::ProgressI {
 public:
  PlotDeskSoap() : m_contract(ReadServiceContract()) {
    for (const TextTokenT token :
         {M_JBC_LOGIN_FAIL, M_JBC_SERVER_CONNECTION_FAIL, M_JBC_LOGIN_SUCCESSFUL, M_JBC_TASK_DOWNLOADED,
          M_JBC_TASK_SEND_ERR, M_JBC_TASK_SEND, M_JBC_SERVER_ERR, M_JBC_TASK_RETURN, M_JBC_NOT_SECURE,
          M_JBC_FILE_MISSING, M_JBC_NO_ROOM, M_JBC_TASKS_NOT_KEPT, M_JBC_DOCUMENT_NOT_FETCHED})
      m_texts.emplace(token, Text(token));
    StringC folder, setting;
    QTN_ASSERT(CPI::Sensor()->GetPath(CPI::deviceLocalMemory, CPI::ftTemp, folder));
    m_privateFolder = folder.ToPath();
    if (PLT::ReadRegistry(SETTINGS, SETTING_Log, setting))
      m_logFolder = IO::Utils::GetFolderPath(ABL::AppSystemInfoC::GetDefaultDevice(), IO::F_Data).ToPath();
    unsigned port = 0;  // "port 8080"
    if (PLT::ReadRegistry(SETTINGS, SETTING_Port, setting) &&
        QTN_ASSERT(std::sscanf(setting.ToAscii().c_str(), "%*s %u", &port) == 1))
      m_port = port;
    m_isSimulated = IS_TEST_BUILD && PLT::ReadRegistry(SETTINGS, SETTING_Simulate, setting);
    m_client.setLimits(30, 60);
  }

  AnswerS CheckCredentials(const ServiceS& service) override {
    std::string reply;
    AnswerS answer = Exchange(service, MakeRequest(service, "Check_Login"), L"CheckCredentials", reply);
    if (answer.isDone) answer = Judge(reply, "Login_Status", M_JBC_LOGIN_SUCCESSFUL, M_JBC_LOGIN_FAIL);
    return answer;
  }
  AnswerS GetQvbTasks(const ServiceS&, const std::filesystem::path& tasksFile) override;
  AnswerS SendTask(const ServiceS&, const ActiveTask&, const std::array<StringC, 3>& remarks, bool reject) override;
  AnswerS FetchDocument(const std::string& url, const std::filesystem::path& file, uint64_t maxSize) override;

  void Cancel() override {
    m_isCancelled = true;
    m_client.cancel();
  }
  float GetPercent() const override { return m_percent; }

 private:
  void UpdateProgress(float percent) override { m_percent = percent; }
  bool IsAborted() override { return m_isCancelled; }

  SoapRequest MakeRequest(const ServiceS&, const char* operation, const std::string& instrument = "1") const;
  AnswerS Exchange(const ServiceS&, const SoapRequest&, const wchar_t* logName, std::string& reply);
  AnswerS Post(const ServiceS&, const std::string& operation, std::istream& body, std::string& reply);
  AnswerS Judge(const std::string& reply, const char* statusElement, TextTokenT done, TextTokenT failed) const;
  bool ReadExceptions(const std::string& reply, GUIEx::PropertyTreeIteratorC&, StringC& message) const;
  bool Connect(const std::string& url, const ServiceS&, std::string& path);
  AnswerS Fail(TextTokenT reason) const {
    return {.isCancelled = m_isCancelled, .message = m_isCancelled ? StringC() : m_texts.at(reason)};
  }
  void WriteLog(const StringC& name, std::string_view text) const {
    if (!m_logFolder.empty()) BSS::WritePrivateFileSafely(m_logFolder / (L"JBC_" + name).ToPath(), text);
  }

  const ServiceContractS m_contract;
  std::map<TextTokenT, StringC> m_texts;  // the catalogue belongs to the user interface
  std::filesystem::path m_privateFolder, m_logFolder;
  unsigned m_port = 0;
  bool m_isSimulated = false;  // tasks count as sent, and stay here
  Net::HttpClient m_client{AGENT};
  std::atomic<bool> m_isCancelled = false;
  std::atomic<float> m_percent = 0;
};

// ---- Requests

SoapRequest PlotDeskSoap::MakeRequest(const ServiceS& service, const char* operation,
                                      const std::string& instrument) const {
  return {.operation = operation,
          .parameters = {{"User_ID", service.user.ToUtf8()},
                         {"User_Password", service.password.ToUtf8()},
                         {"Security_Token", service.token.ToUtf8()},
                         {"Instrument_Identifier", instrument}}};
}

// Without a certificate that this device trusts nothing is sent.
bool PlotDeskSoap::Connect(const std::string& url, const ServiceS& service, std::string& path) {
  std::string host;
  unsigned port = 0;
  bool isSecure = false;
  if (m_isCancelled || !Net::HttpClient::SplitUrl(url, host, port, path, isSecure)) return false;
  m_client.connect(host, port, service.user.ToUtf8().c_str(), service.password.ToUtf8().c_str(), isSecure);
  return m_client.getState() != Net::HttpClient::State_Disconnected && !m_isCancelled;
}

AnswerS PlotDeskSoap::Post(const ServiceS& service, const std::string& operation, std::istream& body,
                           std::string& reply) {
  std::string server = service.server.ToUtf8(), path = service.path.ToUtf8();
  if (!service.isSecure && !IsThisDevice(service.server)) return Fail(M_JBC_NOT_SECURE);
  if (m_port) server = server.substr(0, server.find(':')) + ":" + std::to_string(m_port);
  if (!path.starts_with('/')) path.insert(path.begin(), '/');
  if (!Connect((service.isSecure ? "https://" : "http://") + server + path, service, path))
    return Fail(M_JBC_SERVER_CONNECTION_FAIL);
  const std::string headers = "Content-Type: text/xml;charset=UTF-8\r\nSOAPAction: \"" + m_contract.targetNamespace +
                              m_contract.interfaceName + "/" + operation + "\"\r\n";
  m_client.sendFile(path, headers, body, "POST", this);
  const int status = m_client.getStatusCode();
  if (status == STATUS_NoLogin || status == STATUS_Forbidden || status == STATUS_NoProxyLogin)
    return Fail(M_JBC_LOGIN_FAIL);
  if (m_client.getState() == Net::HttpClient::State_Disconnected) return Fail(M_JBC_SERVER_CONNECTION_FAIL);
  if (status != STATUS_Ok) return Fail(M_JBC_SERVER_ERR);
  std::stringbuf text;
  LimitedBufC limited(&text, LARGEST_ANSWER);
  std::ostream out(&limited);
  if (!m_client.readResponse(out)) return Fail(M_JBC_SERVER_ERR);
  reply = text.str();
  return {.isDone = true};
}

AnswerS PlotDeskSoap::Exchange(const ServiceS& service, const SoapRequest& request, const wchar_t* logName,
                               std::string& reply) {
  std::istringstream body(request.FormatShort(m_contract));
  const AnswerS answer = Post(service, request.operation, body, reply);
  SoapRequest shown = request;
  shown.HideSecrets();
  WriteLog(StringC(logName) + L".xml", shown.FormatShort(m_contract));
  WriteLog(StringC(logName) + L"_Res.txt", reply);
  return answer;
}

// ---- Answers

// False: it is no XML. What the service complains about is the message.
bool PlotDeskSoap::ReadExceptions(const std::string& reply, GUIEx::PropertyTreeIteratorC& document,
                                  StringC& message) const {
  std::istringstream text(reply);
  if (!document.ReadXml(text)) return false;
  const std::string exceptions = document.FindTag("Exceptions");
  if (exceptions.empty() || !document.SetKey(exceptions)) return true;
  for (int i = 0; i < document.GetItemCount(); ++i, document.Advance()) {
    if (GetLocalName(document.GetElementStr()) != "string") continue;
    if (!message.IsEmpty()) message += L'\n';
    message += document.GetValue();
  }
  return true;
}

AnswerS PlotDeskSoap::Judge(const std::string& reply, const char* statusElement, TextTokenT done,
                            TextTokenT failed) const {
  GUIEx::PropertyTreeIteratorC document;
  StringC message;
  if (!ReadExceptions(reply, document, message)) return {.message = m_texts.at(M_JBC_SERVER_ERR)};
  if (!message.IsEmpty()) return {.message = message};
  const std::string element = document.FindTag(statusElement);
  if (element.empty()) return {.message = m_texts.at(M_JBC_SERVER_ERR)};
  StringC status = StringC::FromUtf8(document.GetPathValue(element));
  status.Trim(L" \t\r\n");
  status.MakeLower();
  const bool isDone = status == L"true";
  return {.isDone = isDone, .message = m_texts.at(isDone ? done : failed)};
}

// ---- Operations

AnswerS PlotDeskSoap::GetQvbTasks(const ServiceS& service, const std::filesystem::path& tasksFile) {
  std::string reply;
  const AnswerS answer = Exchange(service, MakeRequest(service, "Get_Surveyor_Tasks"), L"GetQvbTasks", reply);
  if (!answer.isDone) return answer;
  GUIEx::PropertyTreeIteratorC document;
  StringC message;
  if (ReadExceptions(reply, document, message) && !message.IsEmpty()) return {.message = message};
  TaskListIterator tasks;
  std::istringstream text(reply);
  if (!tasks.ReadTasks(text)) return {.message = m_texts.at(M_JBC_SERVER_ERR)};
  if (m_isCancelled) return Fail(M_JBC_SERVER_ERR);
  if (!BSS::WritePrivateFileSafely(tasksFile, reply)) return {.message = m_texts.at(M_JBC_TASKS_NOT_KEPT)};
  message.Format(m_texts.at(M_JBC_TASK_DOWNLOADED), tasks.GetItemCount());
  return {.isDone = true, .message = message};
}

AnswerS PlotDeskSoap::SendTask(const ServiceS& service, const ActiveTask& task, const std::array<StringC, 3>& remarks,
                               bool reject) {
  SoapRequest request = MakeRequest(service, reject ? "Return_Task" : "Complete_Task", task.InstrumentId.ToUtf8());
  const std::string number = task.Name.ToUtf8();
  request.parameters.emplace_back("Task_No", number);
  if (!reject) request.parameters.emplace_back("Task_Status", "1");
  std::string remark;
  for (const StringC& line : remarks) remark += line.ToUtf8() + "\n";
  remark.erase(remark.find_last_not_of('\n') + 1);
  if (!remark.empty()) request.parameters.emplace_back("Remarks", remark);
  for (const Attachment& attachment : task.Attachments) {
    if (attachment.path.empty()) continue;
    const std::string name = attachment.name.IsEmpty() ? attachment.path.filename().string() : attachment.name.ToUtf8();
    request.attachments.push_back({IsSignature(attachment.kind) ? name : number + "_" + name, attachment.path});
  }
  if (!reject) request.coordinates = FormatCoordinates(task.Points);

  PrivateFileC envelope(m_privateFolder);
  std::string failed;
  if (!request.WriteEnvelope(envelope.GetStream(), m_contract, failed)) {
    if (failed.empty()) return Fail(M_JBC_NO_ROOM);
    AnswerS answer;
    answer.message.Format(m_texts.at(M_JBC_FILE_MISSING), StringC::FromUtf8(failed));
    return answer;
  }
  const TextTokenT done = reject ? M_JBC_TASK_RETURN : M_JBC_TASK_SEND;
  std::string reply;
  AnswerS answer = m_isSimulated ? AnswerS{.isDone = true, .message = m_texts.at(done)}
                                 : Post(service, request.operation, envelope.GetStream(), reply);
  if (answer.isDone && !m_isSimulated) answer = Judge(reply, "Completion_Status", done, M_JBC_TASK_SEND_ERR);
  if (!m_logFolder.empty()) {
    const StringC name = StringC(reject ? L"Return_" : L"Send_") + IO::Path::NormalizeFileName(task.Name);
    request.HideSecrets();
    std::ostringstream copy;
    request.WriteEnvelope(copy, m_contract, failed);
    WriteLog(name + L".xml", copy.str());
    WriteLog(name + L"_Res.txt", reply);
  }
  return answer;
}

// The address comes from outside: no login goes there.
AnswerS PlotDeskSoap::FetchDocument(const std::string& url, const std::filesystem::path& file, uint64_t maxSize) {
  std::string path, address = url;
  for (int i = 0; i <= MOST_REDIRECTS && !address.empty(); ++i) {
    if (!Connect(address, {}, path)) return Fail(M_JBC_DOCUMENT_NOT_FETCHED);
    m_client.sendRequest(path, {}, {}, "GET");
    const int status = m_client.getStatusCode();
    const bool isElsewhere = status > 300 && status < 400;
    address = isElsewhere ? ResolveLocation(address, m_client.getHeader("Location")) : std::string();
  }
  if (m_client.getStatusCode() != STATUS_Ok) return Fail(M_JBC_DOCUMENT_NOT_FETCHED);
  std::filebuf target;
  LimitedBufC limited(&target, maxSize);
  std::ostream out(&limited);
  const bool isOpen = target.open(file, std::ios::out | std::ios::binary | std::ios::trunc) != nullptr;
  const bool isWhole = isOpen && m_client.readResponse(out, this) && target.close();
  return isWhole ? AnswerS{.isDone = true} : Fail(M_JBC_DOCUMENT_NOT_FETCHED);
}
}

bool IsThisDevice(const StringC& server) {
  const int port = server.Find(L':');
  return (port < 0 ? server : server.Left(port)) == THIS_DEVICE;
}

std::unique_ptr<PlotDesk> CreatePlotDesk() { return std::make_unique<PlotDeskSoap>(); }
}
