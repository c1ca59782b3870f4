#include "platform/database/listener.h"
#include "platform/database/errors.h"
#include "platform/database/postgres.h"
#include <condition_variable>

db::Listener::Listener(const Login& login, const std::string& channel, std::function<void(const std::string&)> heard)
    : thread([login, channel, heard = std::move(heard)](const std::stop_token& stop) {
          std::mutex mutex;
          std::condition_variable_any pause;
          while (!stop.stop_requested())
              try {
                  PostgresConnection connection(login);
                  connection.native("listen " + QuotedName(channel));
                  heard({});
                  while (!stop.stop_requested())
                      for (const std::string& payload : connection.awaitNotifications(200))
                          heard(payload);
              } catch (const EKorDataBaseError&) {  // the server may come back
                  std::unique_lock lock(mutex);
                  pause.wait_for(lock, stop, std::chrono::seconds(5), [] { return false; });
              }
      })
{}
