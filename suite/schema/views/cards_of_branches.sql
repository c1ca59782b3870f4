-- Cost centres and vehicles may belong to one business unit or branch, or leave branches out. The head office keeps them all.
create or replace view masraf as select * from tblmasraf m where not exists
    (select from tblsubeler s where s.sube_kodu = k_sube() and s.merkezmi is distinct from 'E'
        and (m.sube_kodu not in (-1, s.sube_kodu) or m.isletme_kodu not in (-1, s.isletme_kodu)
            or exists (select from tblkodharichar h where h.tablename = 'TBLMASRAF' and h.kod = m.mkod and h.sube_kodu = s.sube_kodu)));
create or replace view arac as select * from tblarac m where not exists
    (select from tblsubeler s where s.sube_kodu = k_sube() and s.merkezmi is distinct from 'E'
        and (m.sube_kodu not in (-1, s.sube_kodu) or m.isletme_kodu not in (-1, s.isletme_kodu)
            or exists (select from tblkodharichar h where h.tablename = 'TBLARAC' and h.kod = m.arackodu and h.sube_kodu = s.sube_kodu)));
