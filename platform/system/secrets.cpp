/*
 * Enciphers secrets for storage and reads them back, with a key kept as hex in the machine
 * settings. A stored secret is a mark followed by the Base64 of nonce, tag and text, in that
 * order, and reading cuts out the same pieces. Writing makes the key where there is none; reading
 * does not. Apart from this, texts for another program are enciphered with a key and vector that
 * the caller brings.
 */
#include "platform/system/secrets.h"
#include "platform/base/errors.h"
#include "platform/system/paths.h"
#include "platform/system/registry.h"
#include <QDir>
#include <QFile>
#include <QLockFile>
#include <openssl/evp.h>
#include <openssl/rand.h>

namespace {
constexpr QLatin1StringView kMark("gcm1:");
// These sizes fix the stored layout: the tag begins at byte 12, the text at byte 28. Changing one
// makes earlier secrets unreadable.
constexpr int kKeySize = 32, kNonceSize = 12, kTagSize = 16;

unsigned char* Bytes(QByteArray& array) { return reinterpret_cast<unsigned char*>(array.data()); }

QByteArray Random(int size)
{
    QByteArray random(size, 0);
    if (RAND_bytes(Bytes(random), size) != 1)
        throw std::runtime_error("The system gives no random numbers.");
    return random;
}

// Empty when the setting is missing; RunCipher then refuses it by its size.
QByteArray StoredKey() { return QByteArray::fromHex(MachineSetting("secrets/key").toLatin1()); }

QByteArray KeyForWriting()
{
    // The folder must exist before a lock file can be made in it.
    QDir().mkpath(DataFolder());
    QLockFile lock(DataFolder() + "secrets.lock");  // two programs that start together must not make a key each
    lock.lock();
    // Asked under the lock: a program that had to wait finds the key that the other one made.
    if (StoredKey().isEmpty()) {
        SetMachineSetting("secrets/key", Random(kKeySize).toHex());
        QFile::setPermissions(DataFolder() + "korvan.ini", QFile::ReadOwner | QFile::WriteOwner);
    }
    return StoredKey();
}

// The values go to EVP_CipherInit_ex as its direction, 0 or 1, so their order matters.
enum Way { Decipher, Encipher };

// Changes the text in place. False: the key is none, or the tag does not fit the text.
bool RunCipher(Way way, QByteArray key, QByteArray nonce, QByteArray& text, QByteArray& tag)
{
    const std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)> owned(
        EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
    EVP_CIPHER_CTX* c = owned.get();
    int size = 0;
    // The chain stops at the first failure, and its order counts: deciphering needs the tag before
    // the final call, which checks it, while enciphering has a tag to fetch only after it. On
    // false the text may already be changed and must not be used.
    return key.size() == kKeySize && nonce.size() == kNonceSize && tag.size() == kTagSize
        && EVP_CipherInit_ex(c, EVP_aes_256_gcm(), nullptr, Bytes(key), Bytes(nonce), way)
        && EVP_CipherUpdate(c, Bytes(text), &size, Bytes(text), int(text.size()))
        && (way == Encipher || EVP_CIPHER_CTX_ctrl(c, EVP_CTRL_GCM_SET_TAG, kTagSize, tag.data()))
        && EVP_CipherFinal_ex(c, Bytes(text) + size, &size)
        && (way == Decipher || EVP_CIPHER_CTX_ctrl(c, EVP_CTRL_GCM_GET_TAG, kTagSize, tag.data()));
}
}

void MakeSecretsKey() { KeyForWriting(); }

bool IsEncipheredSecret(const QString& stored) { return stored.startsWith(kMark); }

QString EncipherSecret(const QString& secret)
{
    if (secret.isEmpty())
        return {};
    // New for each secret: GCM loses its protection when a nonce is used twice with the same key.
    const QByteArray nonce = Random(kNonceSize);
    QByteArray text = secret.toUtf8(), tag(kTagSize, 0);
    if (!RunCipher(Encipher, KeyForWriting(), nonce, text, tag))
        RaiseWarning("korvan.ini dosyasındaki secrets/key ayarı bozuk.");
    // A secret of 10 bytes gives 12 + 16 + 10 = 38 bytes, which are 52 characters in Base64 and 57
    // with the mark.
    return kMark + QString::fromLatin1((nonce + tag + text).toBase64());
}

QString DecipherSecret(const QString& stored)
{
    if (stored.isEmpty())
        return {};
    const QByteArray all = QByteArray::fromBase64(stored.mid(kMark.size()).toLatin1());
    // From a text cut short comes a short tag, which RunCipher refuses.
    QByteArray tag = all.mid(kNonceSize, kTagSize), text = all.mid(kNonceSize + kTagSize);
    if (!IsEncipheredSecret(stored) || !RunCipher(Decipher, StoredKey(), all.left(kNonceSize), text, tag))
        RaiseWarning("Saklanan parola bu makinenin anahtarıyla (korvan.ini, secrets/key) açılamadı. Veritabanını başka "
                     "bilgisayarlar "
                     "da kullanıyorsa onlardan birinin korvan.ini dosyasını alın; yoksa parolayı yeniden girin.");
    return QString::fromUtf8(text);
}

QString EncipherText(const QByteArray& text, const QByteArray& key, const QByteArray& vector)
{
    constexpr int block = 16;
    const std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)> c(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
    // Padding adds 1 to 16 bytes, hence the extra block: 20 bytes become 32, of which the update
    // gives 16 and the final call 16.
    QByteArray result(text.size() + block, 0), ownKey = key, ownVector = vector;
    int size = 0, rest = 0;
    if (key.size() != block || vector.size() != block
        || !EVP_EncryptInit_ex(c.get(), EVP_aes_128_cbc(), nullptr, Bytes(ownKey), Bytes(ownVector))
        || !EVP_EncryptUpdate(
            c.get(), Bytes(result), &size, reinterpret_cast<const unsigned char*>(text.data()), int(text.size()))
        || !EVP_EncryptFinal_ex(c.get(), Bytes(result) + size, &rest))
        RaiseWarning("Metin şifrelenemedi: anahtar ve vektör 16 bayt olmalıdır.");
    return QString::fromLatin1(result.left(size + rest).toBase64());
}
