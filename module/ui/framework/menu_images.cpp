/*
 * Looks up menu pictures in a table that is read once from a text file. A product, module and
 * program lead to a kod, and the place of that kod in the list is both its image index and the
 * place of its icon. AddToImageList can add kods for programs later, but no icons. The mutex
 * guards only the numbers, because kods and icons do not change once loaded and are read without
 * it. Recolouring pixels and numbering widgets stand apart from the table.
 */
#include "module/ui/framework/menu_images.h"
#include "module/core/session/session.h"
#include "platform/system/error_log.h"
#include "platform/system/paths.h"
#include <QFile>
#include <mutex>

namespace {
struct TImages {
    QHash<QString, QString> numbers;  // "product#module#program"
    QStringList kods;                 // in the order of the list
    QByteArrayList icons;
    std::mutex mutex;

    static QString Key(int product, int module, int program)
    {
        // Only the low seven bits of the product count, so 130 and 2 share the key "2#1#4" for
        // program 4 of module 1. Reading and writing both come through here and agree on that.
        return QString("%1#%2#%3").arg(product & 127).arg(module).arg(program);
    }
    TImages()
    {
        QFile file(SuiteFolder() + "menu_images.txt");
        // A missing file is logged and leaves an empty table; lookups then fall back to the hint
        // or "0000".
        if (!file.open(QIODevice::ReadOnly))
            LogError("menu pictures", file.errorString());
        for (const QByteArray& line : (file.isOpen() ? file.readAll() : QByteArray()).split('\n')) {
            const QByteArrayList parts = line.split('\t');
            if (parts.size() != 5 || line.startsWith('#'))
                continue;
            const QString kod = QString::fromLatin1(parts[3]);
            numbers.insert(Key(parts[0].toInt(), parts[1].toInt(), parts[2].toInt()), kod);
            // Several programs may share a kod. Its icon is taken from the first line that has it,
            // and the two lists grow together so that one index serves both.
            if (!kods.contains(kod)) {
                kods.append(kod);
                icons.append(parts[4]);
            }
        }
    }
};
TImages& Images()
{
    // Made on first use; the language lets one thread build it while others wait.
    static TImages images;
    return images;
}
}

QString TKorvanMenuImageManager::GetImageKod(int module, int program, const QString& menuHint, bool hasChildMenu)
{
    TImages& images = Images();
    const TBasisClass* session = CurrentSession();
    const std::lock_guard lock(images.mutex);
    // A submenu without a program of its own skips the table and goes straight to its hint.
    // Without a session product 0 is used.
    const QString kod = program == -1 && hasChildMenu
        ? QString()
        : images.numbers.value(TImages::Key(session ? session->State().KorvanUrunNumarasi : 0, module, program));
    return !kod.isEmpty() ? kod : !menuHint.isEmpty() ? menuHint : QString("0000");
}

void TKorvanMenuImageManager::AddToImageList(int product, int module, int program, const QString& kod)
{
    TImages& images = Images();
    const std::lock_guard lock(images.mutex);
    // The lookup creates a missing entry as empty, which is then filled; a kod that is already
    // there, from the file or an earlier call, wins.
    if (QString& entry = images.numbers[TImages::Key(product, module, program)]; entry.isEmpty())
        entry = kod;
}

void TKorvanMenuImageManager::FillImageList(TImageList& list)
{
    list.Clear();
    for (const QByteArray& icon : Images().icons)
        list.AddMasked(QString::fromLatin1(icon));
}

int TKorvanMenuImageManager::GetImageIndex(const QString& kod) { return int(Images().kods.indexOf(kod)); }

const char* TKorvanMenuImageManager::IconOf(int module, int program)
{
    // The module's own picture, stored under program -1, is tried only when the program's kod has
    // no icon. The pointer returned stays valid because the icons are not changed after loading.
    const int own = GetImageIndex(GetImageKod(module, program)),
              place = own < 0 ? GetImageIndex(GetImageKod(module, -1)) : own;
    return place < 0 ? nullptr : Images().icons.at(place).constData();
}

void TKorvanMenuImageManager::ConvertColorSmoothly(
    std::span<uint32_t> pixels, int width, uint32_t oldColor, uint32_t newColor)
{
    constexpr int near = 0x10500;  // in colours whose low byte is the red one: a little blue, some green, any red
    const auto number = [](uint32_t pixel) {
        // Swaps the lowest and the third byte and drops the transparency. One step in a pixel's
        // lowest byte thus counts 0x10000 and leaves room for five of the middle byte; two steps
        // alone, 0x20000, are too far.
        return int((pixel & 0xff) << 16 | (pixel & 0xff00) | (pixel >> 16 & 0xff));
    };
    const int old = number(oldColor), height = width ? int(pixels.size()) / width : 0;
    for (size_t i = 0; i < pixels.size(); i++) {
        if (std::abs(number(pixels[i]) - old) > near)
            continue;
        // The share is 0 at the first pixel and grows along the diagonal. At 40 by 30, pixel 620
        // is column 20, row 15: 25 / 50 = 0.5, so a channel going from 0 to 200 gets 100.
        const double share = std::hypot(int(i) % width, int(i) / width) / std::hypot(width, height);
        uint32_t shade = pixels[i] & 0xff000000;  // as transparent as before
        for (const int channel : {0, 8, 16}) {
            // Mixing starts from oldColor, not from the pixel, so small differences between the
            // matched pixels disappear.
            const int from = int(oldColor >> channel & 0xff), to = int(newColor >> channel & 0xff);
            shade |= uint32_t(std::lrint(from + (to - from) * share)) << channel;
        }
        pixels[i] = shade;
    }
}

int TKorvanMenuImageManager::GetWidgetImageIndex(const QString& widgetClass)
{
    static const QHash<QString, int> places = {{"TMenuSearchWidget", 1}, {"TfrmIstekCevap", 2},
        {"TDesktopRssWidget", 3}, {"TfrmTRHarita", 4}, {"TfrmAcikIsGoster", 5}, {"TFrmSMS3Sender", 6},
        {"TSPCIzlemeForm", 7}, {"TFrmCalculator", 8}, {"TFrmNotes", 9}, {"TFrmDovizWid", 10}, {"TFrmWidgetWeather", 11},
        {"TFrmLogW", 12}, {"TFrmWidgetNotification", 13}, {"TFrmWidgetIM", 14}, {"TFrmReminderWid", 15},
        {"TfrmTasks", 16}, {"TfrmDashBoardWidget", 17}, {"TFrmWidgetMeltrax", 18}, {"TfrmCekSenetWidget", 19},
        {"TfrmLastForms", 20}, {"TfrmTaskManager", 21}, {"TfrmCarbonFootprint", 22}, {"TfrmTahsilatOdemeWidget", 23},
        {"TfrmVideoList", 24}, {"TfrmOyunlastirma", 25}};
    // Known classes start at 1, which leaves 0 for an unknown one.
    return places.value(widgetClass, 0);
}
