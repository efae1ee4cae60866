#pragma once
#include "GVM_Api.h"

namespace GVM {
enum PointIdTypeT { PIT_Template = 0, PIT_GridReference = 1 };  // running ids, or made from grid line and point

// The app's own settings: the second base of its stake-out configurations.
class GVM_API GroveMarkConfigModelC {
 public:
  virtual ~GroveMarkConfigModelC();
  PointIdTypeT GetPointIdType() const { return m_pointIdType; }
  void SetPointIdType(PointIdTypeT type) { m_pointIdType = type; }
  bool IsShowSelectMenuAfterStore() const { return m_showSelectMenuAfterStore; }
  void SetShowSelectMenuAfterStore(bool show) { m_showSelectMenuAfterStore = show; }

 private:
  PointIdTypeT m_pointIdType = PIT_Template;
  bool m_showSelectMenuAfterStore = true;
};
}
