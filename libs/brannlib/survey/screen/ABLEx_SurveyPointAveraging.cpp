#include "brannlib/survey/screen/ABLEx_SurveyPointAveraging.h"

#include "base/HostTexts.h"
#include "base/Rsc.h"
#include "gui/Message.h"
#include "screens/DataManagement.h"

namespace ABLEx {
namespace {
enum ModeT { MODE_Mean = 0, MODE_Differences = 1, MODE_Off = 2, MODE_Weighted = 3 };
constexpr int ALL_PAGES = 7, AVERAGED_POINT = 1, CATEGORY_POINT = 6;
}

SurveyPointAveraging::SurveyPointAveraging() = default;

void SurveyPointAveraging::CheckStoredPoint(ABL::MeasResultsC* results) {
  if (!QTN_ASSERT(results)) return;
  m_edit = false;
  ABL::AverageHelperC* average = results->GetAverageHelper();
  if (!results->IsAveraged() || !average) return;
  Tell(results->GetAveragingMode(), average->IsOutOfLimit(), average->GetCount(0), average->GetCount(1));
}

void SurveyPointAveraging::CheckPoint(const ODM::DbTechnicalPointRefC& point, ODM::DbDatabaseC* job) {
  m_edit = false;
  m_average.reset();
  if (!QTN_ASSERT(point.IsInDB() && job)) return;
  auto average = std::make_shared<ABL::AverageHelperC>();
  average->SetDatabase(job);
  average->SetPointId(point->GetPointId());
  average->SetNewPoint(point);
  bool outOfLimit = false;
  if (!average->CalculateAverage(outOfLimit)) return;
  m_job = job;
  m_point = point;
  m_average = std::move(average);
  Tell(m_average->GetMode(), outOfLimit, m_average->GetCount(0), m_average->GetCount(1));
}

void SurveyPointAveraging::Tell(int mode, bool outOfLimit, unsigned measured, unsigned used) {
  if (mode == MODE_Off) return;
  if (outOfLimit) {
    m_edit = true;
    GUI::ShowInfo(HostText(HOST_AverageOutOfLimit));
  } else if (used > 1) {
    RSC::Announce(CATEGORY_POINT, "POINT_STORED", HostText(HOST_AverageOf, measured));
  }
}

bool SurveyPointAveraging::GetResult() const { return m_edit; }

namespace {
class AverageEditorC : public ABL::DMPointEditControllerC {
 public:
  AverageEditorC(ABL::DMPointEditModelC* model, std::shared_ptr<ABL::AverageHelperC> average)
      : DMPointEditControllerC(model), m_average(std::move(average)) {}

 private:
  std::shared_ptr<ABL::AverageHelperC> m_average;  // the model only borrows it
};
}

std::unique_ptr<GUI::ControllerC> SurveyPointAveraging::CreateEditor() {
  if (!QTN_ASSERT(m_average)) return nullptr;
  const auto averaged = m_average->GetAveragedPoint();
  const Ptr<ABL::DMPointEditModelC> model = new ABL::DMPointEditModelC(m_job);
  model->SetMode(averaged.IsValid() ? AVERAGED_POINT : 0);
  model->SetPoint(averaged.IsValid() ? averaged : m_point);
  model->SetAverageHelper(m_average.get());
  model->SetPages(ALL_PAGES);
  return std::make_unique<AverageEditorC>(model.p, m_average);
}

void SurveyPointAveraging::PlayPointStoredPrompt() { RSC::PlayNamedSound("POINT_STORED"); }
}
