#include "causeway/config/CW_InfoPageConfig.h"

#include "CW_Texts.h"
#include "app/Registry.h"
#include "base/Archive.h"
#include "causeway/setout/CW_Items.h"
#include "gui/Menu.h"

namespace CW {
namespace {
constexpr unsigned ARCHIVE_VERSION = 4;
constexpr int UNKNOWN_TOKEN = 65535;
}

InfoPageConfigC::InfoPageConfigC(int setoutType, int nameToken) : m_setoutType(setoutType), m_nameToken(nameToken) {}
InfoPageConfigC::~InfoPageConfigC() = default;
int InfoPageConfigC::GetSetoutType() const { return m_setoutType; }
int InfoPageConfigC::GetSetoutNameTok() const { return m_nameToken; }
OBS::SubjectC* InfoPageConfigC::GetSubject() { return &m_subject; }

void InfoPageConfigC::LoadInfoMask() {
  CPI::ConfigSetArchiveC archive(CW_APP_ID, unsigned(m_setoutType));
  unsigned long version = 0;
  std::array<int, LINE_COUNT> lines;
  const bool isStored = archive.Open() && archive.GetVersionNumber(&version) && version == ARCHIVE_VERSION &&
                        std::all_of(lines.begin(), lines.end(), [&](int& item) {
                          return archive.Read(item) && (m_offers.empty() || FindOffer(item));
                        });
  m_lines = isStored ? lines : m_defaults;
}
bool InfoPageConfigC::StoreInfoMask() {
  CPI::ConfigSetArchiveC archive(CW_APP_ID, unsigned(m_setoutType));
  if (!QTN_ASSERT(archive.SetVersionNumber(ARCHIVE_VERSION))) return false;
  for (int item : m_lines) archive.Write(item);
  if (!archive.Store()) return false;
  m_subject.Notify(EV_InfoLines, m_setoutType);
  return true;
}

// The last one counts: a value of the host may have the number of one of ours
const InfoPageConfigC::OfferS* InfoPageConfigC::FindOffer(int item) const {
  const auto found = std::find_if(m_offers.rbegin(), m_offers.rend(), [=](const auto& o) { return o.item == item; });
  return found != m_offers.rend() ? &*found : nullptr;
}
bool InfoPageConfigC::GetInfoLineId(unsigned short line, int& item) const {
  if (line >= LINE_COUNT) return false;
  item = m_lines[line];
  return true;
}
bool InfoPageConfigC::GetInfoLineId(unsigned short line, int& item, unsigned& applId) const {
  const OfferS* offer = GetInfoLineId(line, item) ? FindOffer(item) : nullptr;
  if (offer) applId = offer->applId;
  return offer != nullptr;
}
bool InfoPageConfigC::SetInfoLineId(unsigned short line, int item) {
  if (line >= LINE_COUNT || !FindOffer(item)) return false;
  m_lines[line] = item;
  return true;
}
bool InfoPageConfigC::GetDfltInfoLineId(unsigned short line, int& item) const {
  if (line >= LINE_COUNT) return false;
  item = m_defaults[line];
  return true;
}
bool InfoPageConfigC::SetDfltInfoLineId(unsigned short line, int item) {
  if (line >= LINE_COUNT || !FindOffer(item)) return false;
  m_defaults[line] = item;
  return true;
}
unsigned short InfoPageConfigC::GetLastUsedIndex() const {
  for (unsigned short line = LINE_COUNT - 1; line > 0; --line)
    if (m_lines[line] > ABL::SMC_TYP_Separator) return line;
  return 0;
}

bool InfoPageConfigC::AddInfoMaskItem(int item, unsigned applId, int token) {
  const auto isSame = [&](const OfferS& offer) { return offer.item == item && offer.applId == applId; };
  if (std::any_of(m_offers.begin(), m_offers.end(), isSame)) return false;
  if (token == UNKNOWN_TOKEN && applId == unsigned(CW_APP_ID)) {
    const ItemInfoS* info = FindItem(item);
    if (QTN_ASSERT(info)) token = info->valueToken;
  }
  m_offers.push_back({item, applId, token});
  return true;
}
bool InfoPageConfigC::AddStakeOutInfoMaskItems() {
  constexpr int FIRST_TOKEN = 9909;  // go in or out, left or right, distance, turn
  for (int item = MVI_StkOutGoInOut; item <= MVI_StkOutTurnLftRgt; ++item)
    if (!QTN_ASSERT(AddInfoMaskItem(item, 0, FIRST_TOKEN + item - MVI_StkOutGoInOut))) return false;
  return true;
}

std::unique_ptr<GUI::ComboLineCtrlC> InfoPageConfigC::CreateInfoMaskCtrl(unsigned short line) {
  auto control = std::make_unique<GUI::ComboLineCtrlC>(GUI::ComboLineCtrlC::IC_ComboBox);
  if (QTN_ASSERT(line >= 1 && line <= LINE_COUNT)) {
    control->SetCaption(Text(INFO_LINE_TOK, int(line)));
  }
  for (OfferS& offer : m_offers) {
    if (offer.token == UNKNOWN_TOKEN) {
      const auto* info = ABL::ControlFactoryContainerC::Instance()->FindInfoItem(offer.item, int(offer.applId));
      if (offer.applId == 0 && offer.item == ABL::SMC_TYP_Separator)
        offer.token = INFO_SEPARATOR_TOK;
      else if (offer.applId == 0 && offer.item == ABL::SMC_TYP_UnusedLine)
        offer.token = INFO_UNUSED_LINE_TOK;
      else if (QTN_ASSERT(info))
        offer.token = info->Token;
    }
    control->GetComboBoxInputCtrl()->AddItem(StringC(CW_APP_ID, unsigned(offer.token)), offer.item);
  }
  return control;
}

CheckLayerInfoPageConfigC::CheckLayerInfoPageConfigC()
    : InfoPageConfigC(SO_CheckLayer, L_CW_LIST_INFO_CHECK_LAYER_TOK) {
  for (int item :
       {MVI_NamTskLay,       MVI_NamLay,          MVI_ActSta,          MVI_ActHosPntLay,    MVI_ActVosPntLay,
        MVI_DelVosPntStk,    MVI_NamStlLft,       MVI_ActHosPntStlLft, MVI_ActVosPntStlLft, MVI_NamStlRht,
        MVI_ActHosPntStlRht, MVI_ActVosPntStlRht, MVI_ActRatSlp,       MVI_ActRatXsl,       MVI_ActSosPnt,
        MVI_ActVosPntCtl,    MVI_ActVosPntCtlCF,  MVI_ActHgtCtl,       MVI_ActRadCtl,       MVI_ActTypCtl,
        MVI_ActHosPntCtl,    MVI_ActTngCtl,       MVI_DelStaNeaHzTng,  MVI_DelStaNeaVtTng,  MVI_ActSqrVosPntCtl,
        MVI_ActVtlLenPntCtl, MVI_ActRatXslCtl,    MVI_ActEst,          MVI_ActNor,          MVI_ActHgt,
        MVI_DesEst,          MVI_DesNor,          MVI_DesHgt,          MVI_3DCoordQuality}) {
    QTN_ASSERT(AddInfoMaskItem(item, CW_APP_ID));
  }
  QTN_ASSERT(AddInfoMaskItem(ABL::SMC_TYP_Separator, 0));
  QTN_ASSERT(AddInfoMaskItem(ABL::SMC_TYP_UnusedLine, 0));
  QTN_ASSERT(SetDfltInfoLineId(0, MVI_ActSta));
  QTN_ASSERT(SetDfltInfoLineId(1, MVI_ActHosPntCtl));
  QTN_ASSERT(SetDfltInfoLineId(2, MVI_ActVosPntLay));
  LoadInfoMask();
}

// ---- Extras

namespace {
StringC FindIcon(const MenuItemT& item, const char* ending) {
  static const std::map<int, const char*> PICTURES{{CMD_UseHeightFromDtm, "UseHeightFromDTM"},
                                                   {CMD_ManualSlope, "ManualSlope"},
                                                   {CMD_GetCurrentSlope, "GetCurrentSlope"},
                                                   {CMD_ResetSlope, "ResetSlopeToDesign"},
                                                   {CMD_SurfacePeg, "PlaceSurfaceReferencePeg"},
                                                   {CMD_ReferencePeg, "PlaceReferencePeg"},
                                                   {CMD_SinglePoint, "StakeIndividualPoint"},
                                                   {CMD_CurrentChainage, "ApplyCurrentChainage"},
                                                   {CMD_SearchAnew, "ReinitializeSearch"},
                                                   {CMD_ShiftReference, "ShiftReferenceLine"},
                                                   {CMD_LayerInformation, "AdditionalLayerInformation"},
                                                   {CMD_Box, "BoxBaseDefinition"},
                                                   {CMD_CurrentAngle, "GetCurrentAngleToPoint"},
                                                   {CMD_Intersection, "StakeIntersectionPoint"},
                                                   {CMD_Cogo, "COGORoadAlignmentInfo"},
                                                   {CMD_PositionOnly, "PositionOnly"},
                                                   {CMD_ResetBacksight, "ResetBacksightPoint"},
                                                   {CMD_CheckRig, "CheckJumboPosition"},
                                                   {CMD_TunnelChainage, "ApplyCurrentChainage"},
                                                   {CMD_ProfileViewer, "ProfileViewer"},
                                                   {CMD_StakeFace, "StakeFaceAuto"},
                                                   {CMD_ExportProfiles, "ExportDXFProfiles"},
                                                   {CMD_MakeProfiles, "ProfileGenerator"},
                                                   {CMD_StakeWholeProfile, "StakeProfileAuto"},
                                                   {CMD_CogoRail, "CogoRail"}};
  const auto found = PICTURES.find(item.Id);
  const char* picture = item.Picture ? item.Picture : found != PICTURES.end() ? found->second : nullptr;
  if (!picture) return {};
  return GUI::GetAppResourceUrl(CW_APP_ID,
                                StringC("ToolsMenu/" + std::string(picture) + ending + "_$SCALEFACTOR$.png"));
}
}
StringC MenuItemT::GetIcon() const { return FindIcon(*this, ""); }
StringC MenuItemT::GetIconFocus() const { return FindIcon(*this, "Focus"); }

MenuConfigC::~MenuConfigC() = default;
uint16_t MenuConfigC::GetItemCount() const { return uint16_t(m_items.size()); }
const MenuItemT* MenuConfigC::GetItem(uint16_t i) const { return i < m_items.size() ? &m_items[i] : nullptr; }
void MenuConfigC::AddItem(const MenuItemT& item) { m_items.push_back(item); }
}
