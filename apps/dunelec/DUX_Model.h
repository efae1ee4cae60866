#pragma once
#include "app/AppSystemInfo.h"
#include "gui/Model.h"

namespace DUX {
struct DataInfoC {  // what a conversion has done
  unsigned m_nPointCodesRemoved = 0, m_nAreasBuilt = 0, m_nLinesOpened = 0, m_nFeaturesCoded = 0;
  void Reset() { *this = {}; }
};

class ModelC : public GUI::ModelC {
 public:
  StringC m_strOutputJobName;
  ABL::AppSystemInfoC::eDevicesT m_eOutputDevice = ABL::AppSystemInfoC::eLocalMemory;
  ODM::DbDatabaseInfoC m_oOutputDbInfo;  // the job that is converted: the copy
  DataInfoC m_oDataInfo;
};
}
