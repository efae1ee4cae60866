#pragma once
#include "base/Std.h"
#include "causeway/CW_Types.h"
#include "gui/ComboLine.h"

namespace CW {
class InfoPageConfigC {  // which 16 values the info page shows
 public:
  InfoPageConfigC(int setoutType, int nameToken);
  virtual ~InfoPageConfigC();
  int GetSetoutType() const;
  int GetSetoutNameTok() const;
  void LoadInfoMask();
  bool StoreInfoMask();
  OBS::SubjectC* GetSubject();
  bool GetInfoLineId(unsigned short line, int& item) const;
  bool GetInfoLineId(unsigned short line, int& item, unsigned& applId) const;
  bool SetInfoLineId(unsigned short line, int item);
  std::unique_ptr<GUI::ComboLineCtrlC> CreateInfoMaskCtrl(unsigned short line);  // here 1 to 16, else from 0
 protected:
  bool AddInfoMaskItem(int item, unsigned applId, int token = 65535);
  bool AddStakeOutInfoMaskItems();
  bool SetDfltInfoLineId(unsigned short line, int item);
};  // 65535: token of the item table
struct MenuItemT {
  int Id = 0;
  StringC Text;
  StringC GetIcon() const;
  StringC GetIconFocus() const;
};  // icons: by id
class MenuConfigC {
 public:
  virtual ~MenuConfigC();
  uint16_t GetItemCount() const;
  const MenuItemT* GetItem(uint16_t) const;

 protected:
  void AddItem(const MenuItemT&);
};
}
