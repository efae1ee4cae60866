#pragma once

namespace ABL {
// Words of this module that are not among the host's common ones.
constexpr unsigned c_Texts = 9000;
enum TextT : unsigned {
  TXT_DataJob = 1,  // then the DTM, road, rail and tunnel job, in the order of the job modes
  TXT_WriteLog = 6,
  TXT_LogFormat = 7,
  TXT_FirstCommand = 20000,  // names of the host's commands, by number
};
}
