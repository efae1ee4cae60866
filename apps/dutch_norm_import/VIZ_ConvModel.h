#pragma once
#include "gui/Model.h"

namespace VIZ {
class ConvModelC : public GUI::ModelC {
 public:
  StringC m_file;  // path of the chosen one; empty: none
  // of the last import
  int m_written = 0, m_skipped = 0;       // points; skipped: the job had them
  int m_damaged = 0, m_firstDamaged = 0;  // records of points that cannot be read, and the line of the first one
};
}
