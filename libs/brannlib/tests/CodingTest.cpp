#include "SurveySite.h"
#include "brannlib/survey/coding/ODMEx_Coding.h"
#include "job/Transaction.h"

namespace ODMEx {
class CodingTest : public SurveySite {
 protected:
  ODM::DbTechnicalPointRefC point = job->FindTechnicalPoint(L"ST1", SDI::PositionC::CCF_All);
  StringC CodeText() const {
    ODM::DbCodeInstanceIteratorC codes;
    point->GetCodeInstances().Select(codes);
    if (!codes.First()) return L"-";
    StringC text = codes.GetCurrent()->GetCodeDescriptor()->GetName();
    ODM::DbCodeAttributeInstanceIteratorC values;
    codes.GetCurrent()->GetAttributeInstances()->Select(values);
    for (bool more = values.First(); more; more = values.Next())
      text += StringC(L"/") + values.GetCurrent()->GetValue().GetString();
    return codes.Next() ? StringC(L"two codes") : text;
  }
};

TEST_F(CodingTest, CodesAreTakenNotDoubledAndKeepTheirValues) {
  s.Invoke([&] {
    const auto code = Coding::CreateCode(job, L"PEG", L"a peg");
    EXPECT_TRUE(Coding::CreateCode(job, L"PEG", L"again") == code);
    EXPECT_EQ(code->GetCodeGroup()->GetName(), L"Default");
    {
      ODM::DbTransactionC renaming(job);
      renaming.Begin();
      code->GetCodeGroup()->SetName(L"Mine");
      renaming.Commit();
    }
    EXPECT_EQ(Coding::CreateCode(job, L"NAIL", {})->GetCodeGroup()->GetName(), L"Mine") << "the job's only group";
    EXPECT_EQ(Coding::CreateCode(job, L"PIN", {}, L"Other")->GetCodeGroup()->GetName(), L"Other");
    EXPECT_EQ(Coding::CreateCode(job, L"ROD", {})->GetCodeGroup()->GetName(), L"Default");
    Coding::WriteCodeAttributes(code, L"Wood", L"oak");
    Coding::WriteCodeAttributes(code, L"Wood", L"ash");
    EXPECT_EQ(code->GetAttributeDescriptors().Count(), 1u);

    Ptr<TBL::SurveyModelC> model = new TBL::SurveyModelC;
    model->SetCode(code);
    model->SetCodeAttributeValue(0, StringC(L"pine"));
    EXPECT_TRUE(Coding::StoreCodeAndAttibute(point, code, model.p));
    EXPECT_EQ(CodeText(), L"PEG/pine");
    EXPECT_TRUE(Coding::StoreCodeAndAttibute(point, code));
    EXPECT_EQ(CodeText(), L"PEG/pine") << "the same code without values changes nothing";
    EXPECT_TRUE(Coding::StoreCodeAndAttibute(point, {}));
    EXPECT_EQ(CodeText(), L"-");
    EXPECT_TRUE(Coding::StoreCodeAndAttibute(point, code));
    EXPECT_EQ(CodeText(), L"PEG/ash");
  });
}

TEST_F(CodingTest, BuildingObjectsOfOneNameShareACode) {
  s.Invoke([&] {
    ODM::DbCodeDescriptorRefC a, again, b;
    const StringC name(std::string(60, 'w'));
    ABLEx::IfcDetailsAsCode::ReadIfcClass(a, name, L"IfcWall", job);
    ABLEx::IfcDetailsAsCode::ReadIfcClass(again, name, L"IfcWall", job);
    EXPECT_TRUE(a == again);
    EXPECT_EQ(a->GetName(), StringC(std::string(48, 'w')));
    ABLEx::IfcDetailsAsCode::ReadIfcClass(b, {}, L"IfcSlab", job);
    EXPECT_EQ(b->GetName(), L"IfcSlab");
  });
}
}
