-- Postings are found by their key or its beginning, whatever the order of texts in this database.
create index if not exists tblmuhfis_entegrefkey on tblmuhfis (entegrefkey text_pattern_ops);

-- Writes one line of a ledger voucher. The spare parameters have no columns.
create or replace procedure ksp_muhfis_dbop(
    p_ay_kodu int default null, p_fisno text default null, p_sira int default null, p_hes_kod text default null, p_tarih text default null,
    p_ba text default null, p_aciklama text default null, p_tutar numeric default null, p_miktar numeric default null, p_ref_kod text default null,
    p_aciklama2 text default null, p_doviztip int default null, p_doviztut numeric default null, p_firmadovtip int default null, p_firmadovtut numeric default null,
    p_updatekodu text default null, p_evraktarihi text default null, p_hesapismi text default null, p_yontem text default null, p_entegrefkey text default null,
    p_s1 text default null, p_s2 text default null, p_f1 numeric default null, p_f2 numeric default null, p_vadegunu int default null,
    p_i1 int default null, p_i2 int default null, p_c1 text default null, p_c2 text default null, p_b1 int default null, p_d1 text default null,
    p_proje_kodu text default null, p_sube_kodu int default null, p_c3 text default null, p_yedek6 int default null, p_kayityapankul text default null,
    p_kayittarihi timestamp default null, p_duzeltmeyapankul text default null, p_duzeltmetarihi timestamp default null, p_s3 text default null,
    p_s4 text default null, p_islemsirano int default null, p_guid text default null, p_kayitsekli text default null, p_islem text default null,
    p_mgecdk text default null, p_kull_id int default null, p_islemtipi text default null, p_yil_kodu int default null)
language plpgsql set search_path from current as $$
begin
    if upper(p_islem) <> 'I' then
        raise exception 'KSP_MUHFIS_DBOP: unknown operation %', p_islem;
    end if;
    insert into tblmuhfis (yil_kodu, ay_kodu, fisno, sira, sube_kodu, hes_kod, tarih, ba, aciklama, tutar, miktar, ref_kod, aciklama2, doviztip, doviztut, firmadovtip,
        firmadovtut, updatekodu, evraktarihi, hesapismi, yontem, entegrefkey, vadegunu, proje_kodu, islemsirano, guid, kayitsekli, mgecdk, kull_id, islemtipi, yedek6,
        kayityapankul, kayittarihi, duzeltmeyapankul, duzeltmetarihi)
    values (p_yil_kodu, p_ay_kodu, p_fisno, p_sira, coalesce(p_sube_kodu, k_sube()), nullif(p_hes_kod, ''), k_date(p_tarih), p_ba, nullif(p_aciklama, ''), p_tutar, p_miktar,
        nullif(p_ref_kod, ''), nullif(p_aciklama2, ''), p_doviztip, p_doviztut, p_firmadovtip, p_firmadovtut, nullif(p_updatekodu, ''), k_date(p_evraktarihi),
        nullif(p_hesapismi, ''), nullif(p_yontem, ''), nullif(p_entegrefkey, ''), p_vadegunu, nullif(p_proje_kodu, ''), p_islemsirano, nullif(p_guid, ''),
        nullif(p_kayitsekli, ''), nullif(p_mgecdk, ''), p_kull_id, nullif(p_islemtipi, ''), p_yedek6, coalesce(nullif(p_kayityapankul, ''), k_kullanici()),
        coalesce(p_kayittarihi, localtimestamp), nullif(p_duzeltmeyapankul, ''), p_duzeltmetarihi);
end $$;
