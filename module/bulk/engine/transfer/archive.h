// The archive of deleted invoices and waybills, as far as the user may see it, and the way back from it.
#pragma once
#include "module/bulk/engine/transfer/revived_document.h"
#include "module/core/session/session_state.h"

struct TSilinenKayit {
    bool Secim = false;
    int Inckeyno = 0;
    QString SilenKullanici;
    QDateTime SilinmeTarihi;
    QStringList Keys;  // KEY1 and, of a purchase, KEY2
    QString BelgeNo, CariKodu, ResmiNo;
    QDateTime Tarih;
};

struct TSilinenBelgeDesteklenenProgram {  // a kind of document that is archived
    TProgramNo program;
    QString ProgramAdi;
    std::vector<std::unique_ptr<TSilinenKayit>> SilinenKayitList{};  // the last deleted first
    TSilinenKayit* fSelectedKayit = nullptr;
    void UpdateSelected();  // after a mark has changed: a new one takes the former away
};

struct TArchivedKind {  // what the company keeps of one kind
    int program = 0;
    QString ProgramAdi;
    bool Aktif = false;
    int GunLimiti = 0;
    bool EskiKayitlarSilinsin = false;  // after these days
};
struct TArchiveSettings {
    bool onlyOwn = false;  // each user sees what he has deleted himself
    int changesFor = 0;    // years for which the log tells who has changed what; 0: for ever
    std::vector<std::unique_ptr<TArchivedKind>> kinds{};
};
TArchiveSettings ReadArchiveSettings();
void SaveArchiveSettings(const TArchiveSettings& settings);  // EKorvanWarning: a kind is kept for no day

// Rows beyond their kind's days are never listed, and are purged here where the kind says so.
std::vector<TSilinenBelgeDesteklenenProgram> OpenArchive(int module);

std::unique_ptr<TRevivedDocument> SilinenFaturaGetir(const TSilinenKayit& row);  // EKorvanWarning: it is gone

// Saves it unfinished under its new number and takes its row out of the archive, or does neither: EKorvanWarning says
// what stock or order it does not fit any more, or that somebody else has restored it.
void RestoreDocument(const TSilinenKayit& row, TRevivedDocument& document);
