-- Reasons of the tax authority for sales without VAT, and of export-registered ones.
insert into tblefatozelkod (tip, kod, aciklama) values
    (1, 301, '11/1-a Mal ihracatı'),
    (1, 302, '11/1-a Hizmet ihracatı'),
    (1, 308, '13/d Teşvikli yatırım mallarının teslimi'),
    (1, 311, '14/1 Uluslararası taşımacılık'),
    (1, 312, '15/a Diplomatik organ ve misyonlara yapılan teslim ve hizmetler'),
    (1, 338, '11/1-a Mikro ihracat'),
    (1, 339, 'Yatırım teşvik belgesi kapsamındaki inşaat işlerine ilişkin teslim ve hizmetler'),
    (1, 350, 'Diğerleri'),
    (1, 351, 'KDV - istisna olmayan diğer'),
    (2, 701, '11/1-c kapsamındaki ihraç kayıtlı satış'),
    (2, 702, 'DİİB ve geçici kabul rejimi kapsamındaki satışlar'),
    (2, 703, '4760 sayılı ÖTV Kanununun 8/2 maddesi kapsamındaki ihraç kayıtlı satış'),
    (2, 704, '11/1-c ve 4760 sayılı ÖTV Kanununun 8/2 maddesi kapsamındaki ihraç kayıtlı satış')
on conflict do nothing;
