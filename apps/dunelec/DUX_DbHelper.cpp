#include "DUX_DbHelper.h"

namespace DUX {
ODMEx::DbJob::ResultT CopyJob(ModelC& model, GUIEx::ProgressI* progress) {
  using SystemT = ABL::AppSystemInfoC;
  constexpr int timeLength = 17;  // the end of a database name
  const ODM::DbDatabaseInfoC* source = SystemT::Instance()->GetJobInfo(SystemT::JM_MeasJob);
  if (!source) return ODMEx::DbJob::CJ_Failed;
  ODMEx::DbJob::CopyS order{*source, SystemT::Instance()->GetJobDevice(SystemT::JM_MeasJob), model.m_eOutputDevice};
  order.newName = model.m_strOutputJobName + StringC::FromUtf8(source->GetDatabaseName()).Right(timeLength);
  order.jobName = model.m_strOutputJobName;
  return ODMEx::DbJob::Copy(order, model.m_oOutputDbInfo, progress);
}
}
