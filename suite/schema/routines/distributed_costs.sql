-- A line of an invoice that gives or bears a distributed cost stays as long as the voucher does: it is neither deleted, nor
-- given back to its waybill, nor moved to another stock. A movement whose quantity is corrected keeps its whole share.

-- The voucher of the first of these movements that has one.
create or replace function k_cost_voucher(p_hareketler int[]) returns text
language plpgsql stable set search_path from current set plan_cache_mode = force_generic_plan as $$
begin
    return (select m.fisno
        from unnest(p_hareketler) h
        cross join lateral (
            select c.masinckeyno from tblhizmetmaliyetfistra c where c.stharinckeyno = h
            union all
            select c.masinckeyno from tblhizmetmaliyetstharfistra s join tblhizmetmaliyetfistra c on c.inckeyno = s.masinckeyno where s.stharinckeyno = h) u
        join tblhizmetmaliyetfismas m on m.inckeyno = u.masinckeyno
        limit 1);
end $$;

create or replace function k_refuse_cost_voucher(p_fisno text) returns void language plpgsql as $$
begin
    if p_fisno is not null then
        raise exception '% numaralı maliyet dağıtım fişi bu belgenin bir kalemine bağlı. Önce o fişi silin.', p_fisno;
    end if;
end $$;

create or replace function k_distributed_delete() returns trigger language plpgsql set search_path from current as $$
begin
    perform k_refuse_cost_voucher(k_cost_voucher(array(select inckeyno from old_rows)));
    return null;
end $$;
create or replace trigger k_distributed_delete after delete on tblsthar referencing old table as old_rows
for each statement execute function k_distributed_delete();

create or replace function k_distributed_move() returns trigger language plpgsql set search_path from current as $$
begin
    perform k_refuse_cost_voucher(k_cost_voucher(array[old.inckeyno]));
    return null;
end $$;
create or replace trigger k_distributed_move after update of sthar_ftirsip, stok_kodu on tblsthar for each row
when (old.sthar_ftirsip in ('1', '2') and (old.sthar_ftirsip, old.stok_kodu) is distinct from (new.sthar_ftirsip, new.stok_kodu))
execute function k_distributed_move();

-- The share stands there as the price of a piece, but for one that goes by the pieces that stayed (TBLHIZMETMALIYETSTHARFISTRA).
create or replace function k_distributed_quantity() returns trigger language plpgsql set search_path from current as $$
begin
    update tblhizmetmaliyetstharfistra s set tutar = s.tutar * coalesce(nullif(old.sthar_gcmik, 0), 1) / coalesce(nullif(new.sthar_gcmik, 0), 1)
    from tblhizmetmaliyetfistra c
    where s.stharinckeyno = new.inckeyno and c.inckeyno = s.masinckeyno and (s.c_yedek1 is distinct from 'E' or c.dagitimtipi = 1);
    return null;
end $$;
create or replace trigger k_distributed_quantity after update of sthar_gcmik on tblsthar for each row
when (old.sthar_ftirsip in ('1', '2') and old.sthar_htur <> 'E' and old.sthar_gcmik is distinct from new.sthar_gcmik)
execute function k_distributed_quantity();

-- An expense cannot become less than what was spread of it.
create or replace function k_distributed_amount() returns trigger language plpgsql set search_path from current as $$
begin
    if (select round(sum(tutar), 2) from tblhizmetmaliyetfistra where stharinckeyno = new.inckeyno)
        > round(case new.sthar_htur when 'E' then 1 else new.sthar_gcmik end
            * k_net_price(new.sthar_nf, new.sthar_bf, new.sthar_dovtip, new.sthar_dovfiat,
                (select sthar_dovnf from tblkalemdetay where refinckeyno = new.inckeyno and tablotipi = 1),
                new.sthar_gcmik, new.sthar_malfisk, new.sthar_satisk, new.sthar_satisk2, new.stra_satisk3, new.stra_satisk4, new.stra_satisk5, new.stra_satisk6), 2) then
        perform k_refuse_cost_voucher(k_cost_voucher(array[new.inckeyno]));
    end if;
    return null;
end $$;
create or replace trigger k_distributed_amount after update of sthar_gcmik, sthar_nf, sthar_dovfiat on tblsthar for each row
when (old.sthar_ftirsip in ('1', '2') and new.stok_kodu like 'HIZ%' and (old.sthar_gcmik, old.sthar_nf, old.sthar_dovfiat) is distinct from (new.sthar_gcmik, new.sthar_nf, new.sthar_dovfiat))
execute function k_distributed_amount();

-- Whoever spreads a cost holds its movements until he commits, so that nobody deletes them meanwhile.
create or replace function k_distributed_hold() returns trigger language plpgsql set search_path from current as $$
begin
    perform from tblsthar where inckeyno in (select stharinckeyno from new_rows) order by inckeyno for key share;
    if exists (select from new_rows n where n.stharinckeyno is not null and not exists (select from tblsthar t where t.inckeyno = n.stharinckeyno)) then
        raise exception 'Maliyet dağıtılacak bir stok hareketi bu arada silinmiş.';
    end if;
    return null;
end $$;
create or replace trigger k_distributed_hold after insert on tblhizmetmaliyetfistra referencing new table as new_rows
for each statement execute function k_distributed_hold();
create or replace trigger k_distributed_hold after insert on tblhizmetmaliyetstharfistra referencing new table as new_rows
for each statement execute function k_distributed_hold();
