/*
 * Turns the number of a message into its type, text and buttons by way of one table. The
 * constructor of MsgDefC looks the number up and keeps what it finds, and ShowMessage passes these
 * parts to the dialog.
 */
#include "causeway/tunnel/CWT_Messages.h"

#include "CW_Texts.h"

namespace CWT {
namespace {
using BoxT = GUI::MessageDialogC;

struct MessageS {
  int number;
  BoxT::MessageTypeT type;
  CW::TextTokenT token;
  // Rows that leave this out get a single OK button; the others ask yes or no.
  bool asks = false;
};
// Searched from the top for the first match, so the order of rows is free but a number may appear
// only once.
constexpr MessageS MESSAGES[] = {
    {6715, BoxT::MT_Info, CW::M_CWT_MESSAGE_6715_TOK},
    {7000, BoxT::MT_Warning, CW::M_CWT_STOP_SCAN_MEASUREMENT_TOK, true},
    {7001, BoxT::MT_Error, CW::M_CWT_CHAINAGE_INVALID_TOK},
    {7002, BoxT::MT_Error, CW::M_CWT_CHAIN_PROFILE_INVALID_TOK},
    {7003, BoxT::MT_Warning, CW::M_CWT_MEASURE_IN_FWD_DIRECTION_TOK},
    {7004, BoxT::MT_Warning, CW::M_CWT_MEASURE_IN_BACK_DIRECTION_TOK},
    {7005, BoxT::MT_Info, CW::M_CWT_MEASUREMENT_FINISHED_TOK},
    {7006, BoxT::MT_Warning, CW::M_CWT_MEASUREMENT_FINISHED_2_TOK},
    {7009, BoxT::MT_Warning, CW::M_CWT_BAD_ELEMENT_NUMBER_TOK},
    {7010, BoxT::MT_Warning, CW::M_CWT_PROFILE_NOT_DEFINED_TOK},
    {7011, BoxT::MT_Error, CW::M_CWT_NUMER_ELEMENTS_DIFFER_TOK},
    {7012, BoxT::MT_Error, CW::M_CWT_COMPUTE_ON_PROFILE_FAILED_TOK},
    {7013, BoxT::MT_Warning, CW::M_CWT_DELETE_ANGULAR_LIMIT_TOK, true},
    {7014, BoxT::MT_Error, CW::M_CWT_SETUP_OUT_OF_LIMITS_TOK},
    {7015, BoxT::MT_Warning, CW::M_CWT_ADD_POINT_TO_PROFILE_TOK, true},
    {7016, BoxT::MT_Info, CW::M_CWT_2D_ALIGM_STATION_CHAINAGE_TOK},
    {7017, BoxT::MT_Error, CW::M_CWT_UNABLE_COMPUTE_TOP_POSITION_TOK},
    {7018, BoxT::MT_Error, CW::M_CWT_DEF_DISTFROMTOP_OUT_RANGE_TOK},
    {7019, BoxT::MT_Error, CW::M_CWT_JUMBO_TOLERANCE_EXCEED_TOK},
    {7021, BoxT::MT_Warning, CW::M_CWT_SCAN_CHAIN_MIN_INVALID_TOK},
    {7022, BoxT::MT_Warning, CW::M_CWT_SCAN_CHAIN_MAX_INVALID_TOK},
};
}

MsgDefC::MsgDefC(int number, const StringC& first, const StringC& second) : m_number(number) {
  const auto found = std::find_if(std::begin(MESSAGES), std::end(MESSAGES),
                                  [&](const MessageS& message) { return message.number == number; });
  // Without a row the type stays at error, with no buttons and no text.
  if (!QTN_ASSERT(found != std::end(MESSAGES))) return;
  m_type = found->type, m_buttons = found->asks ? BoxT::MBR_Yes | BoxT::MBR_No : int(BoxT::MBR_Ok);
  // The two texts fill the places in the message in this order: 7009 gets the lowest and the
  // highest element number.
  m_text.Format(CW::Text(found->token), first, second);
}
int ShowMessage(const MsgDefC& message) {
  return GUI::ShowMessage(message.GetMsgType(), message.GetMsgId(), message.GetText(), message.GetButtons());
}
}
