// While a TestCase or a RecorderScope lives, the registry hands out its connection. Only platform/database includes
// this.
#pragma once
#include "platform/database/connection.h"

namespace db {
std::shared_ptr<TKorvanBaseDbConnection> ConnectionOfCase(const Login& login);  // null outside a test case
TKorvanBaseDbConnection* OwnConnectionOfCase();
bool UnderTest();                                           // a TestDatabase has been made
bool BegunHere(const TKorvanBaseDbConnection& connection);  // a transaction of the case, by this thread
void UseForEveryLogin(std::shared_ptr<TKorvanBaseDbConnection> connection);  // null ends it
void HearCall(std::string_view sql);  // before each call to a PostgreSQL server; ServerCalls keeps it
void HearAnswer(std::string_view sql, const Result& answer);  // AnswersOfAll looks at it
size_t CallsOfAllThreads();  // so far: measures work that is done in a thread of its own
}
