#pragma once
#include "app/Registry.h"
#include "base/Std.h"

namespace CW {
class MeasMapHandlerC;

// What the user can do with the lines, layers and points that he has tapped: entries of the map's menu.
void AddMapCommands(MeasMapHandlerC&);

// The same for the tapped point, from other parts of the field software.
class StakeIndividualPointCommandHandlerC : public ABL::ApplicationCommandHandlerC {
 public:
  explicit StakeIndividualPointCommandHandlerC(MeasMapHandlerC&);
  bool CanExecute() override;
  bool Execute() override;

 private:
  MeasMapHandlerC& m_handler;
};
}
