#pragma once
#include <gtest/gtest.h>

#include "FillDesign.h"
#include "app/AblTest.h"
#include "causeway/business/CW_Business.h"
#include "causeway/setout/CW_SetoutModel.h"
#include "gui/Script.h"
#include "job/Transaction.h"

namespace CW {
// A road job with a design written as text
class CausewayTest : public testing::Test {
 protected:
  void TearDown() override {
    for (const auto& entry : QTN::AssertLogC::Entries()) ADD_FAILURE() << entry.expression << " in " << entry.unit;
    QTN::AssertLogC::Clear();
  }
  void Fill(const std::string& design) {
    std::istringstream text(design);
    ASSERT_TRUE(RCL::FillDesign(*job, text));
  }
  void Clear() {
    ODM::DbTransactionC transaction(job);
    transaction.Begin();
    ODM::DbFeatureIteratorC features;
    ODM::DbFeatureExtentC(*job).Select(features);
    for (bool more = features.First(); more; more = !features.IsAtEnd()) features.Delete();
    transaction.Commit();
  }

  GUI::ScriptC script;
  ODM::DbDatabaseC* job = ABL::AblTestC::NewJob("Road", ABL::AppSystemInfoC::JM_RoadJob);
};
}
