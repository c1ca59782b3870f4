-- What a printed invoice says of the company, and who gets documents once e-mail is switched on.
update tblsubeler set adres = 'Büyükdere Caddesi No: 12 Kat: 4', ilce = 'Şişli', sehirkodu = 'İstanbul', vdaire = 'Mecidiyeköy',
    vno = '1234567890', email = 'muhasebe@demo.example' where sube_kodu = 0 and adres is null;
update tblkullanp set email = 'demo@demo.example' where kullanici_no = 1 and email is null;
insert into tblcariemail (cari_kod, yetkilikisi, email, islemtipi, tip_update, dizaynbilgileri) values
    ('120001', 'Ayşe Yılmaz', 'satinalma@musteri.example', 'RST', 'E', null),
    ('120001', 'Mehmet Demir', 'muhasebe@musteri.example', 'T', 'E', '<EPOSTADIZAYNBILGILERI><MODULBILGILERI><MODUL>'
        '<EPOSTADIZAYN>E</EPOSTADIZAYN><TIP>T</TIP><DZNKOD>FATURA</DZNKOD><SORULSUN>H</SORULSUN></MODUL>'
        '</MODULBILGILERI></EPOSTADIZAYNBILGILERI>');
