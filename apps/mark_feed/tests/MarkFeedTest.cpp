#include "HYB_Texts.h"
#include "gui/AppMgnt.h"
#include "job/Points.h"
#include "link/tests/Peer.h"
#include "measure/Sim.h"
#include "stakeout/ScriptStake.h"

using Net::PeerC;

namespace {
constexpr unsigned c_Port = 41021;

// Three design points around the station at 1000 2000 50, and a prism a little beside the second one.
class MarkFeedTest : public testing::Test, protected SIM::SiteC {
 protected:
  MarkFeedTest() : SiteC("marks", {"prism P 1030.02 2039.99 52 pole=1.5", "aim P"}) {
    for (const auto& [id, north, east] : {std::tuple(L"A", 2050.0, 1000.0), {L"B", 2040.0, 1030.0}, {L"C", 1990.0, 1010.0}}) {
      ODM::DbWriteTransactionC writing(*job);
      const auto point = job->CreateTechnicalPoint(id);
      writing.Commit();
    }
  }
};
}
