-- The banks that an account, an IBAN or a cheque may name, by their numbers in the national payment systems.
insert into tcmbanasabit (bankakodu, bankaadi) values
    ('0010', 'T.C. Ziraat Bankası'), ('0012', 'Türkiye Halk Bankası'), ('0015', 'Türkiye Vakıflar Bankası'), ('0032', 'Türk Ekonomi Bankası'),
    ('0046', 'Akbank'), ('0059', 'Şekerbank'), ('0062', 'Garanti Bankası'), ('0064', 'Türkiye İş Bankası'), ('0067', 'Yapı ve Kredi Bankası'),
    ('0092', 'Citibank'), ('0099', 'ING Bank'), ('0103', 'Fibabanka'), ('0109', 'ICBC Turkey Bank'), ('0111', 'QNB Bank'), ('0123', 'HSBC Bank'),
    ('0124', 'Alternatifbank'), ('0125', 'Burgan Bank'), ('0134', 'Denizbank'), ('0135', 'Anadolubank'), ('0143', 'Aktif Yatırım Bankası'),
    ('0146', 'Odea Bank'), ('0203', 'Albaraka Türk Katılım Bankası'), ('0205', 'Kuveyt Türk Katılım Bankası'),
    ('0206', 'Türkiye Finans Katılım Bankası'), ('0209', 'Ziraat Katılım Bankası'), ('0210', 'Vakıf Katılım Bankası'),
    ('0211', 'Türkiye Emlak Katılım Bankası')
on conflict do nothing;
