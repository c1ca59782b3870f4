-- Whose freight factor was among the open orders that were written over it, nobody can tell: where factors are used, an administrator is told of these cards.
update tblcasabitek set katsayiaranir = 'E'
where cari_kod in (select cari_kod from tblsipbakiyecari join tblcasabit using (cari_kod) where coalesce(nakliye_katsayisi, 0) = 0)
    and (exists (select from tblcasabit where nakliye_katsayisi <> 0) or exists (select from tblsfatuprm where fat_altm1_hesaplansi = 'E')
        or exists (select from tblnakliye));
