-- The terms of a contract know it by its key, and by branch, code and first day, as its card does. What banks deduct stands there as codes, and in
-- KRTSOZKST for those who calculate. Older terms learn both.
update tblkrtsoztra t set sube_kodu = m.sube_kodu, sozlesmekodu = m.sozkod, sozlesmetarihi = m.bastar,
    kesintiler = (select string_agg(k.kstkodu, ';' order by s.i_yedek1, k.inckeyno) from tblkrtsozkst s join tblbnkkstmas k on k.inckeyno = s.bnkkstinckeyno
                  where s.krtsoztrainckeyno = t.inckeyno)
from tblkrtsozmas m where m.inckeyno = t.krtsozmasinckeyno and t.sozlesmekodu is null;

create or replace function k_contract_terms() returns trigger language plpgsql set search_path from current as $$
begin
    if new.krtsozmasinckeyno is not null then
        select sube_kodu, sozkod, bastar into new.sube_kodu, new.sozlesmekodu, new.sozlesmetarihi from tblkrtsozmas
        where inckeyno = new.krtsozmasinckeyno;
        return new;
    end if;
    new.sube_kodu := coalesce(new.sube_kodu, k_sube());
    select inckeyno into new.krtsozmasinckeyno from tblkrtsozmas
    where sube_kodu = new.sube_kodu and sozkod = new.sozlesmekodu and bastar is not distinct from new.sozlesmetarihi;
    return new;
end $$;
create or replace trigger k_contract_terms before insert on tblkrtsoztra
    for each row when (new.krtsozmasinckeyno is null or new.sozlesmekodu is null) execute function k_contract_terms();

create or replace function k_contract() returns trigger language plpgsql set search_path from current as $$
begin
    update tblkrtsoztra set krtsozmasinckeyno = new.inckeyno, sube_kodu = new.sube_kodu, sozlesmekodu = new.sozkod, sozlesmetarihi = new.bastar
    where krtsozmasinckeyno = new.inckeyno or (krtsozmasinckeyno is null and sube_kodu = new.sube_kodu and sozlesmekodu = new.sozkod
        and sozlesmetarihi is not distinct from new.bastar);
    return null;
end $$;
create or replace trigger k_contract after insert on tblkrtsozmas for each row when (new.sozkod is not null) execute function k_contract();
create or replace trigger k_contract_renamed after update of sozkod, bastar on tblkrtsozmas for each row execute function k_contract();

create or replace function k_contract_deductions() returns trigger language plpgsql set search_path from current as $$
begin
    if tg_op <> 'INSERT' then
        delete from tblkrtsozkst where krtsoztrainckeyno = old.inckeyno;
    end if;
    if tg_op <> 'DELETE' then
        insert into tblkrtsozkst (krtsoztrainckeyno, bnkkstinckeyno, i_yedek1)
        select new.inckeyno, k.inckeyno, min(code.place)
        from regexp_split_to_table(new.kesintiler, ';') with ordinality as code (code, place) join tblbnkkstmas k on k.kstkodu = btrim(code.code)
        group by k.inckeyno;
    end if;
    return null;
end $$;
create or replace trigger k_contract_deductions after insert or delete on tblkrtsoztra for each row execute function k_contract_deductions();
create or replace trigger k_contract_other_deductions after update of kesintiler on tblkrtsoztra
    for each row when (old.kesintiler is distinct from new.kesintiler) execute function k_contract_deductions();

-- Cards of the company stand with the other cards, too, for those who pick one.
create or replace function k_company_card() returns trigger language plpgsql set search_path from current as $$
begin
    if tg_op = 'DELETE' then
        delete from tblkrtmas where sube_kodu = old.sube_kodu and krtkodu = old.krtkodu and c_yedek1 = 'E';
    else
        insert into tblkrtmas (sube_kodu, krtkodu, aciklama, korbankakodu, c_yedek1)
        values (new.sube_kodu, new.krtkodu, new.aciklama, new.kredikartbankahes, 'E')
        on conflict (sube_kodu, krtkodu) do update set aciklama = excluded.aciklama, korbankakodu = excluded.korbankakodu, c_yedek1 = 'E';
    end if;
    return null;
end $$;
create or replace trigger k_company_card after insert or update or delete on tblkrtmasfirma for each row execute function k_company_card();

-- People type IBANs in groups of four.
create or replace function k_customer_iban() returns trigger language plpgsql as $$
begin
    new.ibanno := nullif(upper(replace(new.ibanno, ' ', '') collate "C"), '');
    return new;
end $$;
create or replace trigger k_customer_iban before insert or update on tblcabnksabit for each row execute function k_customer_iban();
