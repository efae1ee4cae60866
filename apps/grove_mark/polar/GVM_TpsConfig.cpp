#include "GVM_TpsConfig.h"

#include "config/GVM_SettingsPage.h"

namespace GVM {
namespace {
STO::YesNoT YesNo(bool yes) { return yes ? STO::Yes : STO::No; }
}

TpsConfigControllerC::TpsConfigControllerC(STO::TPS::TpsConfigModelC* config)
    : ConfigControllerC(config, SENSOR_Tps), m_config(*config) {
  if (!m_config.IsConfigLoaded()) LoadConfigData();
}

void TpsConfigControllerC::UpdateModel(unsigned key, CPI::ArchiveC* archive) {
  ConfigControllerC::UpdateModel(key, archive);
  const STO::TPS::TpsConfigModelC fresh;
  m_config.SetEnableAutoPos(fresh.GetEnableAutoPos());
  m_config.SetAutoPos(fresh.GetAutoPos());
  m_config.SetAngleUpdate(fresh.GetAngleUpdate());
  m_config.SetEnableMsgLine(fresh.GetEnableMsgLine());
  m_config.SetMsgLineInfo(fresh.GetMsgLineInfo());
  m_config.SetTwoFaces(fresh.GetTwoFaces());
  if (!archive) return;
  using namespace STO;
  ReadEnum<YesNoT>(*archive, 1, m_config.GetEnableAutoPos(), [&](YesNoT v) { m_config.SetEnableAutoPos(v); });
  ReadEnum<TPS::AutoPosT>(*archive, 1, m_config.GetAutoPos(), [&](TPS::AutoPosT v) { m_config.SetAutoPos(v); });
  ReadEnum<YesNoT>(*archive, 1, m_config.GetAngleUpdate(), [&](YesNoT v) { m_config.SetAngleUpdate(v); });
  ReadEnum<YesNoT>(*archive, 1, m_config.GetEnableMsgLine(), [&](YesNoT v) { m_config.SetEnableMsgLine(v); });
  ReadEnum<int>(*archive, 1, m_config.GetMsgLineInfo(), [&](int v) { m_config.SetMsgLineInfo(v); });
  ReadEnum<YesNoT>(*archive, 1, YesNo(m_config.GetTwoFaces()), [&](YesNoT v) { m_config.SetTwoFaces(v == Yes); });
}

void TpsConfigControllerC::ReadModel(unsigned key, CPI::ArchiveC* archive) {
  ConfigControllerC::ReadModel(key, archive);
  for (const int value :
       {int(m_config.GetEnableAutoPos()), int(m_config.GetAutoPos()), int(m_config.GetAngleUpdate()),
        int(m_config.GetEnableMsgLine()), m_config.GetMsgLineInfo(), int(YesNo(m_config.GetTwoFaces()))})
    archive->Write(value);
}

OrientationsT TpsConfigControllerC::GetOrientations() const {
  using namespace STO;
  return {{OR_App, Text(V_GVM_ORI_REFLINE)}, {OR_FromStation, StakeText(140)}, {OR_ToStation, StakeText(21)},
          {OR_LastPoint, StakeText(36)},     {OR_PointStake, StakeText(37)},   {OR_PointStore, StakeText(83)},
          {OR_LineStake, StakeText(38)},     {OR_LineStore, StakeText(84)},    {OR_North, StakeText(22)},
          {OR_Arrow, StakeText(39)}};
}

void TpsConfigControllerC::AddSensorPage() {
  auto page = std::make_unique<SettingsPageC>();
  STO::TPS::TpsConfigModelC& m = m_config;
  page->AddCheck(
      StakeText(26), [&m] { return m.GetAngleUpdate() == STO::No; },
      [&m](bool hold) { m.SetAngleUpdate(YesNo(!hold)); });
  auto* turn = page->AddCheck(
      StakeText(102), [&m] { return m.GetEnableAutoPos() == STO::Yes; },
      [&m](bool on) { m.SetEnableAutoPos(YesNo(on)); });
  auto* how = page->AddChoice(
      StakeText(23), {{STO::TPS::AP_2D, StakeText(24)}, {STO::TPS::AP_3D, StakeText(25)}},
      [&m] { return m.GetAutoPos(); }, [&m](int v) { m.SetAutoPos(STO::TPS::AutoPosT(v)); });
  auto* message = page->AddCheck(
      StakeText(108), [&m] { return m.GetEnableMsgLine() == STO::Yes; },
      [&m](bool on) { m.SetEnableMsgLine(YesNo(on)); });
  auto* content = page->AddChoice(
      StakeText(93), {{0, StakeText(94)}, {1, StakeText(95)}}, [&m] { return m.GetMsgLineInfo(); },
      [&m](int v) { m.SetMsgLineInfo(v); });
  page->ShowWhile(how, [=] { return turn->IsChecked(); });
  page->ShowWhile(content, [=] { return message->IsChecked(); });
  page->Group(turn, content);
  page->AddCheck(
      StakeText(112), [&m] { return m.GetTwoFaces(); }, [&m](bool on) { m.SetTwoFaces(on); });
  AddPage(std::move(page), 129);
}
}
