// Reads what a company sets for a branch. Nothing is changed here: the session takes the result when all of it is
// there.
#pragma once
#include "module/core/session/company_params.h"
#include "module/core/session/session_state.h"
#include "module/core/settings/special_params.h"
#include "platform/database/connection.h"

struct TCompanyValues {
    TSessionState state;  // the given one with the company's values
    std::shared_ptr<const TG_VClass> company;
    std::shared_ptr<const SpecialParams> settings;
};
// EKorvanWarning: the branch is not set up
TCompanyValues ReadCompany(TKorvanBaseDbConnection& connection, TSessionState state, int branch);
