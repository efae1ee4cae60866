#pragma once
#include <gtest/gtest.h>

#include "brannlib/tests/TlsServer.h"

// The office's task service, on this machine. It answers what the test says and keeps what it was sent.
class TaskServiceC {
 public:
  struct CornerS {
    const char *id, *type;
    std::string x, y, z;
  };
  struct TaskS {
    std::string number;
    int type = 42;
    std::vector<CornerS> corners = {{"1", "K1", "1000.000", "2050.000", "51.600"},
                                    {"2", "K2", "1030.000", "2050.000", "51.600"},
                                    {"3", "K3", "1030.000", "2080.000", "51.600"}};
    std::string documents = {};
  };

  explicit TaskServiceC(const std::filesystem::path& folder, bool isSecure = false, unsigned firstPort = 21500)
      : m_server(
            folder / "service", [this](const auto& request) { return Answer(request); }, isSecure, firstPort) {}

  unsigned GetPort() const { return m_server.port; }
  const std::string& GetCertificate() const { return m_server.certificate; }

  // ---- What it answers

  std::vector<TaskS> tasks;
  std::string prefix = "a:";  // of the elements that carry data
  std::string status = "200 OK", completion = "true", exceptions;
  std::string raw;  // instead of all that

  // ---- What it got

  std::string lastHead, lastBody;
  int requests = 0;

  // The text of the n-th element of that name, as it stood there.
  std::string Get(const std::string& element, int n = 0) const {
    size_t at = 0;
    for (; n >= 0; --n) {
      at = lastBody.find("<" + element + ">", at);
      if (at == lastBody.npos) return "none";
      at += element.size() + 2;
    }
    return lastBody.substr(at, lastBody.find("</" + element + ">", at) - at);
  }

 private:
  std::string Answer(const TlsServerC::RequestT& request) {
    ++requests;
    lastHead = request.head;
    lastBody = request.body;
    if (lastHead.starts_with("GET /moved")) return "HTTP/1.1 301 x\r\nLocation: /plan\r\nContent-Length: 0\r\n\r\n";
    if (!raw.empty()) return raw;
    const std::string body = "<s:Envelope xmlns:s=\"http://schemas.xmlsoap.org/soap/envelope/\"><s:Body>" +
                             GetResult(request.body) + "</s:Body></s:Envelope>";
    return "HTTP/1.1 " + status + "\r\nContent-Type: text/xml\r\nContent-Length: " + std::to_string(body.size()) +
           "\r\n\r\n" + body;
  }

  std::string Element(const std::string& name, const std::string& text) const {
    return "<" + prefix + name + ">" + text + "</" + prefix + name + ">";
  }
  std::string GetResult(const std::string& body) const {
    const std::string errors =
        exceptions.empty() ? "" : "<b:string xmlns:b=\"urn:Serialization/Arrays\">" + exceptions + "</b:string>";
    if (body.find("Get_Surveyor_Tasks") == body.npos)
      return Element("Exceptions", errors) + Element("Login_Status", completion) +
             Element("Completion_Status", completion);
    const std::string name = prefix.empty() ? "xmlns" : "xmlns:" + prefix.substr(0, prefix.size() - 1);
    std::string text = "<Get_Surveyor_TasksResult " + name + "=\"urn:PDS_PlotDesk.Web.Services\">" +
                       Element("Exceptions", errors) + "<" + prefix + "Tasks count=\"9\"><!-- newest last -->";
    for (const TaskS& task : tasks) {
      std::string corners;
      for (const CornerS& corner : task.corners)
        corners += Element("Point", Element("Point_ID", corner.id) + Element("Point_X", corner.x) +
                                        Element("Point_Y", corner.y) + Element("Point_Z", corner.z) +
                                        Element("Point_Type", corner.type));
      text += Element("Task", Element("Task_No", task.number) + Element("Task_Date", "2023-12-30T09:05:00.5") +
                                  Element("Task_Type_ID", std::to_string(task.type)) +
                                  Element("Task_Type_English", "New plot") + Element("Task_Type_Arabic", "\xD9\x82") +
                                  Element("Zone_Name", "North") + Element("Sector_Number", "7") +
                                  Element("Plot_Number", "P 12") + Element("Survey_Due_Date", "2024-01-31T00:00:00") +
                                  Element("Coordinates", corners) + Element("Attachments", task.documents));
    }
    return text + "</" + prefix + "Tasks></Get_Surveyor_TasksResult>";
  }

  TlsServerC m_server;
};
