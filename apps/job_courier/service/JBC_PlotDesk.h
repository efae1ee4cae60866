#pragma once
#include "model/JBC_Task.h"

namespace JBC {
struct ServiceS {
  StringC server, path, user, password;  // server: its name, perhaps with ":port"
  bool isSecure = true;                  // not secure: only 127.0.0.1
  StringC token;
};

struct AnswerS {
  bool isDone = false, isCancelled = false;
  StringC message;  // the caller shows it
};

// The office's task service. Each call blocks; it runs in GUIEx::BackgroundC, whose stop_callback calls Cancel.
class PlotDesk {
 public:
  virtual ~PlotDesk() = default;
  virtual AnswerS CheckCredentials(const ServiceS&) = 0;
  virtual AnswerS GetQvbTasks(const ServiceS&,
                              const std::filesystem::path& tasksFile) = 0;  // replaced only by a whole, readable answer
  virtual AnswerS SendTask(const ServiceS&, const ActiveTask&, const std::array<StringC, 3>& remarks,
                           bool reject) = 0;  // the points as given: the sender chose them
  // Into a file that is not there yet. maxSize: more is refused
  virtual AnswerS FetchDocument(const std::string& url, const std::filesystem::path& file, uint64_t maxSize) = 0;
  virtual void Cancel() = 0;             // from any thread
  virtual float GetPercent() const = 0;  // how much has gone out or come in; from any thread
};

bool IsThisDevice(const StringC& server);  // nobody listens on the way there

std::unique_ptr<PlotDesk> CreatePlotDesk();  // on the user-interface thread
}
