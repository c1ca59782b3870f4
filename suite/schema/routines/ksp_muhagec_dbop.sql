-- Postings are found by their key or its beginning, whatever the order of texts in this database.
create index if not exists tblmuhagec_entegrefkey on tblmuhagec (entegrefkey text_pattern_ops);

-- Writes one journal row that waits for the ledger.
create or replace procedure ksp_muhagec_dbop(
    p_sube_kodu int default null, p_mgecdk text default null, p_ks_kod text default null, p_tarih text default null, p_heskod text default null,
    p_aciklama text default null, p_miktar numeric default null, p_tutar numeric default null, p_kull_id int default null, p_evraktarihi text default null,
    p_muhrefkod text default null, p_refkod text default null, p_entegrefkey text default null, p_kayittipi int default null, p_doviztipi int default null,
    p_dovtut numeric default null, p_update_kodu text default null, p_modulchoice text default null, p_yontem text default null, p_yedek2 int default null,
    p_yedek text default null, p_yedek1 text default null, p_f_yedek1 numeric default null, p_f_yedek2 numeric default null, p_yedek5 text default null,
    p_c_yedek1 text default null, p_b_yedek1 int default null, p_vadegunu int default null, p_yedek9 int default null, p_d_yedek1 text default null,
    p_proje_kodu text default null, p_kayityapankul text default null, p_kayittarihi timestamp default null, p_s_yedek1 text default null, p_unused text default null,
    p_onaytipi text default null, p_onaynum int default null, p_kayitsekli text default null, p_guid text default null, p_islemsirano int default null,
    p_islem text default null, p_belge_tipi text default null, p_belge_no text default null, p_belge_tarih text default null, p_odeme_turu text default null,
    p_kaynakdovkurbilgisi text default null)
language plpgsql set search_path from current as $$
begin
    if upper(p_islem) <> 'I' then
        raise exception 'KSP_MUHAGEC_DBOP: unknown operation %', p_islem;
    end if;
    insert into tblmuhagec (sube_kodu, mgecdk, ks_kod, tarih, heskod, aciklama, miktar, tutar, kull_id, evraktarihi, muhrefkod, refkod, entegrefkey, kayittipi, doviztipi,
        dovtut, update_kodu, modulchoice, yontem, yedek2, yedek, yedek1, f_yedek1, f_yedek2, yedek5, c_yedek1, b_yedek1, vadegunu, yedek9, d_yedek1, proje_kodu,
        kayityapankul, kayittarihi, s_yedek1, onaytipi, onaynum, kayitsekli, guid, islemsirano, belge_tipi, belge_no, belge_tarih, odeme_turu, kaynakdovkurbilgisi)
    values (coalesce(p_sube_kodu, k_sube()), nullif(p_mgecdk, ''), nullif(p_ks_kod, ''), k_date(p_tarih), nullif(p_heskod, ''), nullif(p_aciklama, ''), p_miktar, p_tutar,
        p_kull_id, k_date(p_evraktarihi), nullif(p_muhrefkod, ''), nullif(p_refkod, ''), nullif(p_entegrefkey, ''), p_kayittipi, p_doviztipi, p_dovtut,
        nullif(p_update_kodu, ''), nullif(p_modulchoice, ''), nullif(p_yontem, ''), p_yedek2, nullif(p_yedek, ''), nullif(p_yedek1, ''), p_f_yedek1, p_f_yedek2,
        nullif(p_yedek5, ''), nullif(p_c_yedek1, ''), p_b_yedek1, p_vadegunu, p_yedek9, k_date(p_d_yedek1), nullif(p_proje_kodu, ''),
        coalesce(nullif(p_kayityapankul, ''), k_kullanici()), coalesce(p_kayittarihi, localtimestamp), nullif(p_s_yedek1, ''), coalesce(nullif(p_onaytipi, ''), 'A'), p_onaynum,
        nullif(p_kayitsekli, ''), nullif(p_guid, ''), p_islemsirano, nullif(p_belge_tipi, ''), nullif(p_belge_no, ''), k_date(p_belge_tarih), nullif(p_odeme_turu, ''),
        nullif(p_kaynakdovkurbilgisi, ''));
end $$;
