#pragma once
#include "model/JBC_Task.h"

namespace JBC {
class AppModel;

// Makes files of the open task's job, in its folder of attachments. False: there is none, an older one is still there.
class Reporter {
 public:
  explicit Reporter(AppModel& model) : m_model(model) {}
  bool CreateReport(std::filesystem::path& result, const StringC& styleSheet, int reportKind);
  bool ExportDxf(std::filesystem::path& result);
  // All of the job but what goes with the task anyway.
  bool ZipJob(std::filesystem::path& result);

 private:
  void AttachFile(const std::filesystem::path&);
  AppModel& m_model;
};
}
