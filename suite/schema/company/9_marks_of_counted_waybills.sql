-- Waybills that were counted bore their mark in the special code 2, in the place of what their user had typed.
update tblfatuirs set kontroleden = case kod2 when 'K' then -1 end, kod2 = kontrolkod2, kontrolkod2 = null
where kontroleden is not null and kod2 in ('I', 'K');
update tblsthar l set sthar_kod2 = f.kod2 from tblfatuirs f
where f.kontroleden = -1 and l.sthar_kod2 = 'K' and f.kod2 is distinct from 'K' and l.sube_kodu = f.sube_kodu
    and l.fisno = f.fatirs_no and l.sthar_aciklama = f.cari_kodu
    and (l.sthar_ftirsip in ('3', 'A', 'E') and f.ftirsip in ('3', 'A') or l.sthar_ftirsip in ('4', 'B', 'F') and f.ftirsip in ('4', 'B'));
