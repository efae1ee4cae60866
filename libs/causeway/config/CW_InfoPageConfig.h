#pragma once
#include "base/Std.h"
#include "causeway/CW_Types.h"
#include "gui/ComboLine.h"

namespace CW {
// Which values the sixteen lines of the information page show, for one kind of set-out. Derived classes offer values
// and set the defaults in their constructors, then call LoadInfoMask.
class InfoPageConfigC {
 public:
  static constexpr unsigned short LINE_COUNT = 16;

  InfoPageConfigC(int setoutType, int nameToken);
  virtual ~InfoPageConfigC();
  int GetSetoutType() const;
  int GetSetoutNameTok() const;
  OBS::SubjectC* GetSubject();  // (EV_InfoLines, set-out type) after the lines were stored

  void LoadInfoMask();   // what the user chose, else the defaults
  bool StoreInfoMask();  // false: nothing is stored

  // ---- Lines, from 0. False: no such line, or no such value is offered

  bool GetInfoLineId(unsigned short line, int& item) const;
  bool GetInfoLineId(unsigned short line, int& item, unsigned& applId) const;
  bool SetInfoLineId(unsigned short line, int item);
  bool GetDfltInfoLineId(unsigned short line, int& item) const;
  unsigned short GetLastUsedIndex() const;  // 0 when only the first one, or none, shows a value
  // The choice of a value, for lines 1 to 16
  std::unique_ptr<GUI::ComboLineCtrlC> CreateInfoMaskCtrl(unsigned short line);

 protected:
  // False: it is offered already. Without a token the item table names it
  bool AddInfoMaskItem(int item, unsigned applId, int token = 65535);
  bool AddStakeOutInfoMaskItems();
  bool SetDfltInfoLineId(unsigned short line, int item);

 private:
  struct OfferS {
    int item;
    unsigned applId;
    int token;
  };
  const OfferS* FindOffer(int item) const;
  int m_setoutType, m_nameToken;
  std::vector<OfferS> m_offers;
  std::array<int, LINE_COUNT> m_lines{}, m_defaults{};
  OBS::SubjectC m_subject;
};

// What can be shown when a layer is checked
class CheckLayerInfoPageConfigC : public InfoPageConfigC {
 public:
  CheckLayerInfoPageConfigC();
};

// Commands of the extras menu. An application registers those that it has.
enum ExtraCommandT {
  CMD_First = 5000,
  CMD_UseHeightFromDtm,
  CMD_ManualSlope,
  CMD_GetCurrentSlope,
  CMD_ResetSlope,
  CMD_SurfacePeg,
  CMD_ReferencePeg,
  CMD_SinglePoint,
  CMD_CurrentChainage,
  CMD_SearchAnew,
  CMD_ShiftReference,
  CMD_LayerInformation,
  CMD_Box,
  CMD_CurrentAngle,
  CMD_Intersection,
  CMD_Cogo,
  CMD_PositionOnly,
  CMD_ResetBacksight,
  CMD_CheckRig = 5080,
  CMD_TunnelChainage,
  CMD_ProfileViewer,
  CMD_StakeFace,
  CMD_ExportProfiles,
  CMD_MakeProfiles,
  CMD_StakeWholeProfile,
  CMD_CogoRail = 5091,
  CMD_Last = 5095
};

// An entry of the extras menu: its command, and the picture if it isn't that of the command.
struct MenuItemT {
  int Id = 0;
  const char* Picture = nullptr;
  StringC GetIcon() const;  // empty: there is none
  StringC GetIconFocus() const;
};

class MenuConfigC {
 public:
  virtual ~MenuConfigC();
  uint16_t GetItemCount() const;
  const MenuItemT* GetItem(uint16_t) const;  // null past the end

 protected:
  void AddItem(const MenuItemT&);

 private:
  std::vector<MenuItemT> m_items;
};
}
