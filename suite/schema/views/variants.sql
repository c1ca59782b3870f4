-- Stocks that come in variants.
create view esnyapstsabit as select stok_kodu, stok_adi, yapilandir from stsabit where yapilandir = 'E';
-- Variant codes as restrictions of reports see them: a row for each feature of a code.
create view esnyapmasotr as
select m.yapkod as ryapkod, m.yplndrstokkod as rstokkodu, m.yapacik as ryapacik, m.gen_acik as rgenacik,
       m.gecbastar as rgecbastar, m.gecbittar as rgecbittar, t.ozkod as rozkod, o.ozacik as rozacik, o.olcubr as rolcubr,
       o.degertip as rdegertip, t.degerkod as rdegerkod, d.degeracik as rdegeracik, d.ondegermi as rondegermi, m.sube_kodu as rsubekodu
from esnyapmas m left join esnyaptra t on t.yapkod = m.yapkod left join esnozmas o on o.ozkod = t.ozkod
     left join esnoztra d on d.ozkod = t.ozkod and d.degerkod = t.degerkod;
-- Configured products by the lines that sell them.
create view configbelgelist as
select b.belge_id, b.belge_tipi, coalesce(o.fisno, h.fisno) as belge_no, coalesce(o.stra_sipkont, h.stra_sipkont) as belge_kont,
       coalesce(o.sthar_aciklama, h.sthar_aciklama) as belge_cari, m.*
from configbelgeler b join configmas m on m.configmas_id = b.configmas_id
     left join tblsipatra o on o.inckeyno = b.belge_id and b.belge_tipi in ('6', '7')
     left join tblsthar h on h.inckeyno = b.belge_id and b.belge_tipi in ('1', '2', '3', '4');
