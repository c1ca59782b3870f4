-- Units as stock cards name them, with their codes in e-documents.
insert into tblefatolcubirim (korvanunitcode, unitcode) values
    ('AD', 'C62'), ('ADET', 'C62'), ('KG', 'KGM'), ('GR', 'GRM'), ('TON', '26'), ('LT', 'LTR'), ('ML', 'MLT'), ('MT', 'MTR'), ('CM', 'CMT'),
    ('MM', 'MMT'), ('KM', 'KTM'), ('M2', 'MTK'), ('M3', 'MTQ'), ('DM2', 'DMK'), ('PK', 'PA'), ('PAKET', 'PA'), ('KUTU', 'BX'), ('KL', 'CT'),
    ('KOLI', 'CT'), ('KASA', 'CS'), ('PALET', 'PAL'), ('TAKIM', 'SET'), ('CIFT', 'PR'), ('DUZINE', 'DZN'), ('RULO', 'RO'), ('SISE', 'BO'),
    ('CUVAL', 'SA'), ('TORBA', 'BG'), ('TENEKE', 'TN'), ('KOVA', 'BJ'), ('BIDON', 'CA'), ('VARIL', 'BLL'), ('DK', 'D61'), ('SAAT', 'HUR'),
    ('GUN', 'DAY'), ('AY', 'MON'), ('KWH', 'KWH')
on conflict do nothing;

-- Currencies in the order of the central bank's list, behind the three that always had their numbers.
insert into kur (sira, birim, isim)
select number, quoted, code from (values (1, 1, 'USD'), (2, 1, 'EUR'), (3, 100, 'JPY'), (4, 1, 'GBP'), (5, 1, 'CHF'), (6, 1, 'AUD'), (7, 1, 'DKK'),
    (8, 1, 'SEK'), (9, 1, 'CAD'), (10, 1, 'NOK'), (11, 1, 'SAR'), (12, 1, 'RUB'), (13, 1, 'CNY'), (14, 1, 'AZN'), (15, 1, 'AED')) as currency (number, quoted, code)
where code not in (select isim from kur) on conflict do nothing;
insert into tblefatdov (korvancurrencycode, currencycode) select sira::text, isim from kur where isim ~ '^[A-Z]{3}$' on conflict do nothing;

insert into ulkesabit (ulkekodu, ulkeadi)
select left(country, 2), substr(country, 4) from regexp_split_to_table($$
    TR Türkiye, AE Birleşik Arap Emirlikleri, AF Afganistan, AL Arnavutluk, AM Ermenistan, AR Arjantin, AT Avusturya,
    AU Avustralya, AZ Azerbaycan, BA Bosna-Hersek, BD Bangladeş, BE Belçika, BG Bulgaristan, BH Bahreyn, BR Brezilya, BY Belarus,
    CA Kanada, CH İsviçre, CL Şili, CN Çin, CO Kolombiya, CY Kıbrıs, CZ Çekya, DE Almanya, DK Danimarka, DZ Cezayir, EE Estonya,
    EG Mısır, ES İspanya, ET Etiyopya, FI Finlandiya, FR Fransa, GB Birleşik Krallık, GE Gürcistan, GH Gana, GR Yunanistan,
    HK Hong Kong, HR Hırvatistan, HU Macaristan, ID Endonezya, IE İrlanda, IL İsrail, IN Hindistan, IQ Irak, IR İran, IS İzlanda,
    IT İtalya, JO Ürdün, JP Japonya, KE Kenya, KG Kırgızistan, KR Güney Kore, KW Kuveyt, KZ Kazakistan, LB Lübnan, LK Sri Lanka,
    LT Litvanya, LU Lüksemburg, LV Letonya, LY Libya, MA Fas, MD Moldova, ME Karadağ, MK Kuzey Makedonya, MN Moğolistan,
    MT Malta, MX Meksika, MY Malezya, NG Nijerya, NL Hollanda, NO Norveç, NZ Yeni Zelanda, OM Umman, PE Peru, PH Filipinler,
    PK Pakistan, PL Polonya, PT Portekiz, QA Katar, RO Romanya, RS Sırbistan, RU Rusya, SA Suudi Arabistan, SD Sudan, SE İsveç,
    SG Singapur, SI Slovenya, SK Slovakya, SN Senegal, SY Suriye, TH Tayland, TJ Tacikistan, TM Türkmenistan, TN Tunus,
    TW Tayvan, TZ Tanzanya, UA Ukrayna, US ABD, UZ Özbekistan, VN Vietnam, XK Kosova, YE Yemen, ZA Güney Afrika$$, ',\s*') line, btrim(line, E' \n') country
on conflict do nothing;
-- The provinces by the numbers of their plates, with their telephone codes.
insert into sehirsabit (sehirkodu, sehiradi, sehirtelkodu, ulkekodu)
select to_char(plate, 'FM00'), split_part(city, ' ', 1), split_part(city, ' ', 2), 'TR' from regexp_split_to_table($$
    Adana 322, Adıyaman 416, Afyonkarahisar 272, Ağrı 472, Amasya 358, Ankara 312, Antalya 242, Artvin 466, Aydın 256,
    Balıkesir 266, Bilecik 228, Bingöl 426, Bitlis 434, Bolu 374, Burdur 248, Bursa 224, Çanakkale 286, Çankırı 376, Çorum 364,
    Denizli 258, Diyarbakır 412, Edirne 284, Elazığ 424, Erzincan 446, Erzurum 442, Eskişehir 222, Gaziantep 342, Giresun 454,
    Gümüşhane 456, Hakkari 438, Hatay 326, Isparta 246, Mersin 324, İstanbul 212, İzmir 232, Kars 474, Kastamonu 366,
    Kayseri 352, Kırklareli 288, Kırşehir 386, Kocaeli 262, Konya 332, Kütahya 274, Malatya 422, Manisa 236, Kahramanmaraş 344,
    Mardin 482, Muğla 252, Muş 436, Nevşehir 384, Niğde 388, Ordu 452, Rize 464, Sakarya 264, Samsun 362, Siirt 484, Sinop 368,
    Sivas 346, Tekirdağ 282, Tokat 356, Trabzon 462, Tunceli 428, Şanlıurfa 414, Uşak 276, Van 432, Yozgat 354, Zonguldak 372,
    Aksaray 382, Bayburt 458, Karaman 338, Kırıkkale 318, Batman 488, Şırnak 486, Bartın 378, Ardahan 478, Iğdır 476, Yalova 226,
    Karabük 370, Kilis 348, Osmaniye 328, Düzce 380$$, ',\s*') with ordinality lines (line, plate), btrim(line, E' \n') city
on conflict do nothing;
