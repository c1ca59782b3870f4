// Shows the system's controls side by side, on the database of the data folder.
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/ui/gallery/gallery.h"
#include "platform/database/server.h"
#include "platform/desktop/desktop.h"
#include <QApplication>

// Logs in to the prepared database as the demo user, shows the gallery form and runs until the
// application quits.
int main(int argc, char** argv)
{
    QCoreApplication::setAttribute(Qt::AA_ShareOpenGLContexts);
    QApplication application(argc, argv);
    InstallDesktop();
    const auto session = LogIn({.user = "DEMO", .password = "demo"}, db::PrepareDatabase());
    const SessionScope inForce(session.get());
    const TRef<TForm> form = TForm::New<TBilesenlerFrm>(nullptr);
    form->Show();
    const int result = application.exec();
    // The reference may be empty by now, if the form was already destroyed.
    if (form)
        form->Free();
    // The event loop has ended, so deletions still waiting have to be carried out by hand.
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    return result;
}
