-- The deeds of which users can hear, as KULEMAIL numbers them, and those users.
create view bildirimislemleri as select * from (values
    ('A', 'Karşılıksız çek'), ('B', 'Risk limiti aşıldı'), ('C', 'Stok bakiyesi düştü'), ('I', 'Çek veya senet iptali'),
    ('L', 'Banka işleminin ters kaydı'), ('Z', 'Banka havalesi iptali'), ('P', 'Belge onaylandı'), ('Q', 'Belge reddedildi'),
    ('34', 'Yeni müşteri siparişi'), ('35', 'Müşteri siparişi değişikliği'), ('36', 'Müşteri siparişi iptali'),
    ('55', 'Müşteri siparişi onayı'), ('56', 'Müşteri siparişi onayının geri alınması'),
    ('37', 'Yeni satıcı siparişi'), ('38', 'Satıcı siparişi değişikliği'), ('39', 'Satıcı siparişi iptali'),
    ('57', 'Satıcı siparişi onayı'), ('58', 'Satıcı siparişi onayının geri alınması'),
    ('43', 'Yeni satış faturası'), ('44', 'Satış faturası değişikliği'), ('45', 'Satış faturası iptali'),
    ('40', 'Yeni alış faturası'), ('41', 'Alış faturası değişikliği'), ('H', 'Alış faturası iptali'),
    ('49', 'Yeni satış irsaliyesi'), ('50', 'Satış irsaliyesi değişikliği'), ('51', 'Satış irsaliyesi iptali'),
    ('46', 'Yeni alış irsaliyesi'), ('47', 'Alış irsaliyesi değişikliği'), ('48', 'Alış irsaliyesi iptali'),
    ('52', 'Depolar arası transfer iptali'), ('67', 'Yeni ambar girişi'), ('68', 'Ambar girişi değişikliği'), ('53', 'Ambar girişi iptali'),
    ('69', 'Yeni ambar çıkışı'), ('70', 'Ambar çıkışı değişikliği'), ('54', 'Ambar çıkışı iptali'),
    ('59', 'Gelen e-faturanın reddi'), ('60', 'Gelen e-faturanın onayı'),
    ('61', 'Yeni sevk emri'), ('62', 'Sevk emri değişikliği'), ('63', 'Sevk emri iptali'),
    ('64', 'Yeni yükleme emri'), ('65', 'Yükleme emri değişikliği'), ('66', 'Yükleme emri iptali'),
    ('4', 'Yeni arıza talebi'), ('5', 'Arıza talebi kararı'), ('6', 'Arıza talebi iptali'),
    ('1', 'Yeni bakım emri'), ('2', 'Bakım emri kapandı'), ('3', 'Bakım emri iptali')) deed (islemtipi, aciklama);

create view bildirimkullanicilari as select distinct kullanici_no::text as kullanici_no, ssouserid::text as ssouserid, isim_soyad from tblkullanp where kullanici_no > 0;

-- What goes to customers by mail and SMS, as CARIEMAIL names it.
create view gidenbelgeturleri as select * from (values
    ('Z', 'Bütün belgeler'), ('T', 'Satış faturası'), ('S', 'Satış irsaliyesi'), ('R', 'Müşteri siparişi'), ('V', 'Satış teklifi'), ('U', 'Satış talebi'),
    ('A', 'Satıcı siparişi'), ('N', 'Satın alma teklifi'), ('M', 'Satın alma talebi'), ('C', 'Alış faturası'), ('B', 'Alış irsaliyesi'),
    ('I', 'Tahsilat ve tediye makbuzu'), ('K', 'Havale'), ('F', 'Çek ve senet bordrosu'), ('H', 'Genel dekont'), ('J', 'Hesap ekstresi'),
    ('O', 'Depolar arası transfer'), ('W', 'Sevk emri'), ('X', 'Yükleme emri')) kind (tur, aciklama);
