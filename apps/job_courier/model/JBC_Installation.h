#pragma once
#include "model/JBC_Task.h"

namespace JBC {
// The task service as the office runs it.
struct ServiceContractS {
  StringC server, path;
  std::string interfaceName, targetNamespace, dataNamespace;
};

ServiceContractS ReadServiceContract();  // from Installation.xml among the app's resources

// ---- Reports of a type: whether one is made, and its style sheet: "U1:Plot.xsl"

StringC FormatReportEntry(bool isUsed, const StringC& styleSheet);
bool ParseReportEntry(const StringC& entry, bool& isUsed, StringC& styleSheet);  // false: not of that form
bool IsReportUsed(const StringC& entry);

// The types as the user has changed them.
class TaskTypesC {
 public:
  TaskTypesC();
  const std::vector<TaskCfg>& GetAll() const { return m_types; }
  TaskCfg Find(int id) const;  // Id -1: unknown, nothing belongs to it
  static TaskCfg GetDefaults(int id);
  bool Replace(const TaskCfg&);  // stores all. False: they are as they were

 private:
  void Load();
  bool Store() const;
  std::vector<TaskCfg> m_types;
};
}
