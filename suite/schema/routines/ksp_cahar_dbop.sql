-- Movements are found by the beginning of their posting key, whatever the order of texts in this database.
create index if not exists tblcahar_ent_ref_key on tblcahar (ent_ref_key text_pattern_ops);

-- Writes one current-account movement. islem: I inserts, U changes the row of the key, D deletes it; without a key D deletes the
-- branch's movements whose posting key begins with ent_ref_key, only those of the customer when one is given. The key itself belongs to one
-- document: its taxes may stand on another account. What closed a movement is open again.
create or replace procedure ksp_cahar_dbop(
    p_cari_kod text default null, p_tarih text default null, p_vade_tarihi text default null, p_belge_no text default null, p_aciklama text default null,
    p_hka text default null, p_borc numeric default null, p_alacak numeric default null, p_doviz_turu int default null, p_doviz_tutar numeric default null,
    p_rapor_kodu text default null, p_c_yedek1 text default null, p_hareket_turu text default null, p_sube_kodu int default null, p_miktar numeric default null,
    p_f_yedek1 numeric default null, p_odeme_gunu int default null, p_plasiyer_kodu text default null, p_ent_ref_key text default null, p_rapor_kodu2 text default null,
    p_inc_key_number int default null, p_islem text default null, p_proje_kodu text default null, p_onaytipi text default null, p_onaynum int default null,
    p_baglanti_no int default null)
language plpgsql set search_path from current as $$
declare
    gone int[];
begin
    case upper(p_islem)
    when 'I' then
        insert into tblcahar (cari_kod, tarih, vade_tarihi, belge_no, aciklama, hka, borc, alacak, doviz_turu, doviz_tutar, rapor_kodu, c_yedek1, hareket_turu,
            sube_kodu, miktar, f_yedek1, odeme_gunu, plasiyer_kodu, ent_ref_key, rapor_kodu2, proje_kodu, onaytipi, onaynum, baglanti_no, kayityapankul, kayittarihi)
        values (nullif(p_cari_kod, ''), k_date(p_tarih), k_date(p_vade_tarihi), nullif(p_belge_no, ''), nullif(p_aciklama, ''), nullif(p_hka, ''), coalesce(p_borc, 0),
            coalesce(p_alacak, 0), p_doviz_turu, p_doviz_tutar, nullif(p_rapor_kodu, ''), nullif(p_c_yedek1, ''), nullif(p_hareket_turu, ''), coalesce(p_sube_kodu, k_sube()),
            p_miktar, p_f_yedek1, p_odeme_gunu, nullif(p_plasiyer_kodu, ''), nullif(p_ent_ref_key, ''), nullif(p_rapor_kodu2, ''), nullif(p_proje_kodu, ''),
            coalesce(nullif(p_onaytipi, ''), 'A'), p_onaynum, p_baglanti_no, k_kullanici(), localtimestamp);
    when 'U' then
        perform k_hold_movements(array[p_inc_key_number]);
        update tblcahar set cari_kod = nullif(p_cari_kod, ''), tarih = k_date(p_tarih), vade_tarihi = k_date(p_vade_tarihi), belge_no = nullif(p_belge_no, ''),
            aciklama = nullif(p_aciklama, ''), hka = nullif(p_hka, ''), borc = coalesce(p_borc, 0), alacak = coalesce(p_alacak, 0), doviz_turu = p_doviz_turu,
            doviz_tutar = p_doviz_tutar, rapor_kodu = nullif(p_rapor_kodu, ''), c_yedek1 = nullif(p_c_yedek1, ''), hareket_turu = nullif(p_hareket_turu, ''),
            sube_kodu = coalesce(p_sube_kodu, sube_kodu), miktar = p_miktar, f_yedek1 = p_f_yedek1, odeme_gunu = p_odeme_gunu, plasiyer_kodu = nullif(p_plasiyer_kodu, ''),
            ent_ref_key = nullif(p_ent_ref_key, ''), rapor_kodu2 = nullif(p_rapor_kodu2, ''), proje_kodu = nullif(p_proje_kodu, ''),
            onaytipi = coalesce(nullif(p_onaytipi, ''), 'A'), onaynum = p_onaynum, baglanti_no = p_baglanti_no, duzeltmeyapankul = k_kullanici(), duzeltmetarihi = localtimestamp
        where inc_key_number = p_inc_key_number;
    when 'D' then
        if p_inc_key_number > 0 then
            gone := array[p_inc_key_number];
        elsif p_ent_ref_key <> '' then
            gone := array(select inc_key_number from cahar where ent_ref_key ~>=~ p_ent_ref_key and ent_ref_key ~<~ (p_ent_ref_key || chr(1114111))
                and (ent_ref_key = p_ent_ref_key or nullif(p_cari_kod, '') is null or cari_kod = p_cari_kod));
        end if;
        if cardinality(gone) > 0 then
            perform k_hold_movements(gone);
            delete from tblcahar where inc_key_number = any(gone);
        end if;
    end case;
end $$;
