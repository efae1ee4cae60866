#pragma once
#include "config/KRY_ConfigModel.h"

namespace KRY {
class ConfigPageC : public GUI::StandardDialogC {  // lines that count while the box above them is ticked
 protected:
  explicit ConfigPageC(Ptr<ConfigModelC>);
  void AddBox(int id, const StringC& text, int parent = 0);
  GUI::EditValueCtrlC& AddNumber(int id, int kind, const StringC& caption, int parent);
  void SetBox(int id, bool ticked);
  bool GetBox(int id) const;
  void SetNumber(int id, double value);
  double GetNumber(int id) const;
  void EnableLines();

  const Ptr<ConfigModelC> m_config;

 private:
  std::vector<std::pair<int, int>> m_parents;  // of each line its box, outer ones first
  OBS::ObserverC m_boxes;
};

class CnfParametersDialogC : public ConfigPageC {
 public:
  explicit CnfParametersDialogC(Ptr<ConfigModelC>);
  void RefreshControls() override;
  void UpdateData() override;
};

class CnfTolerancesDialogC : public ConfigPageC {
 public:
  explicit CnfTolerancesDialogC(Ptr<ConfigModelC>);
  void RefreshControls() override;
  void UpdateData() override;
};

class ConfigControllerC : public ABL::AppConfigControllerC {  // loads the stored settings when it is made
 public:
  ConfigControllerC(GUI::ApplicationC*, Ptr<ConfigModelC>);

 protected:
  void UpdateModel(unsigned key, CPI::ArchiveC*) override;
  void ReadModel(unsigned key, CPI::ArchiveC*) override;

 private:
  const Ptr<ConfigModelC> m_config;
};
}
