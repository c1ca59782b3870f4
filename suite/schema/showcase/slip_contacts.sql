-- Who hears of the cheques and notes that a customer has handed over: their slip goes as a PDF, and its total as an SMS.
insert into tblcariemail (cari_kod, yetkilikisi, email, islemtipi, ceptel, smsislemtipi, dizaynbilgileri) values
    ('120001', 'Zeynep Kaya', 'finans@musteri.example', 'F', '5320000010', 'F', '<EPOSTADIZAYNBILGILERI><MODULBILGILERI><MODUL>'
        '<EPOSTADIZAYN>E</EPOSTADIZAYN><TIP>F</TIP><DZNKOD>BORDRO</DZNKOD><SORULSUN>H</SORULSUN></MODUL>'
        '</MODULBILGILERI></EPOSTADIZAYNBILGILERI>');
