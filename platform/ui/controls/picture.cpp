#include "platform/ui/controls/picture.h"
#include "platform/base/property_table.h"
#include <QFile>

PUBLISH(TImage, TControl, PAIR(TImage, Stretch), PAIR(TImage, Center), PAIR(TImage, Proportional))
PUBLISH(TShape, TControl, PAIR(TShape, Shape))
PUBLISH(TBevel, TControl, PAIR(TBevel, Shape))

bool TImage::LoadFromFile(const QString& name)
{
    QFile file(name);
    if (!file.open(QIODevice::ReadOnly))
        return false;
    SetPicture(file.readAll());
    return true;
}
