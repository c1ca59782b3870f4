-- Headers, notes and files of waybills whose lines were set aside for an invoice, given back or deleted. The lines that invoices took have a kind of
-- their own, "aside". Each kind has a header while it has lines; what hangs on a waybill belongs to the open one while there is one.
-- One plan for all calls: planned for its values, each statement would walk through the index of the lines set aside, which grows with every call of a run.
create or replace procedure k_settle_waybills(branch int, customer varchar, opened bpchar, aside bpchar, numbers varchar[]) language plpgsql
set plan_cache_mode = force_generic_plan as $$
#variable_conflict use_variable
declare
    h tblfatuirs;
    kind bpchar;
    other bpchar;
    still_open varchar[];  -- those with an open header, at the end
    closed varchar[];      -- those without
    gone varchar[];        -- those without any
begin
    for kind, other in values (opened, aside), (aside, opened) loop  -- lines whose kind has no header get that of the other kind, or a copy
        update tblfatuirs o set ftirsip = kind, s_yedek1 = null
        where o.sube_kodu = branch and o.cari_kodu = customer and o.fatirs_no = any(numbers) and o.ftirsip = other
            and not exists (select from tblfatuirs p where p.sube_kodu = branch and p.ftirsip = kind and p.fatirs_no = o.fatirs_no and p.cari_kodu = customer)
            and exists (select from tblsthar l where l.sube_kodu = branch and l.sthar_ftirsip = kind and l.fisno = o.fatirs_no and l.sthar_aciklama = customer)
            and not exists (select from tblsthar l where l.sube_kodu = branch and l.sthar_ftirsip = other and l.fisno = o.fatirs_no and l.sthar_aciklama = customer);
        for h in select o.* from tblfatuirs o
                 where o.sube_kodu = branch and o.cari_kodu = customer and o.fatirs_no = any(numbers) and o.ftirsip = other
                     and not exists (select from tblfatuirs p where p.sube_kodu = branch and p.ftirsip = kind and p.fatirs_no = o.fatirs_no and p.cari_kodu = customer)
                     and exists (select from tblsthar l where l.sube_kodu = branch and l.sthar_ftirsip = kind and l.fisno = o.fatirs_no and l.sthar_aciklama = customer)
        loop
            h.ftirsip := kind;
            h.s_yedek1 := null;
            if kind = aside then
                h.update_kodu := null;  -- what an invoice took of a waybill is finished, whatever becomes of the rest
            end if;
            insert into tblfatuirs values (h.*);
        end loop;
    end loop;
    delete from tblfatuirs o
    where o.sube_kodu = branch and o.cari_kodu = customer and o.fatirs_no = any(numbers) and o.ftirsip in (opened, aside)
        and not exists (select from tblsthar l where l.sube_kodu = branch and l.sthar_ftirsip = o.ftirsip and l.fisno = o.fatirs_no and l.sthar_aciklama = customer);
    -- A header that was set aside names its invoice; an open one may name an invoice that bills it without its lines. Whoever has the open one on his
    -- screen must read it again before he changes it. (The empty text keeps the server from walking through all invoices for the first.)
    update tblfatuirs o
    set s_yedek1 = case o.ftirsip when aside then (select min(l.irsaliye_no || '') from tblsthar l
                                                   where l.sube_kodu = branch and l.sthar_ftirsip = aside and l.fisno = o.fatirs_no and l.sthar_aciklama = customer)
                   else o.s_yedek1 end,
        surum = case o.ftirsip when opened then coalesce(o.surum, 0) + 1 else o.surum end
    where o.sube_kodu = branch and o.cari_kodu = customer and o.fatirs_no = any(numbers) and o.ftirsip in (opened, aside);

    select array_agg(n) filter (where is_open), array_agg(n) filter (where not is_open), array_agg(n) filter (where not is_open and not is_aside) into still_open, closed, gone
    from unnest(numbers) n,
         lateral (select coalesce(bool_or(o.ftirsip = opened), false) as is_open, coalesce(bool_or(o.ftirsip = aside), false) as is_aside
                  from tblfatuirs o where o.sube_kodu = branch and o.ftirsip in (opened, aside) and o.fatirs_no = n and o.cari_kodu = customer) headers;

    update tblfatuek e set fkod = opened where e.sube_kodu = branch and e.fkod = aside and e.fatirsno = any(still_open) and e.ckod = customer;
    update tblfatuek e set fkod = aside where e.sube_kodu = branch and e.fkod = opened and e.fatirsno = any(closed) and e.ckod = customer;
    update tblfatuvade v set fkod = opened where v.sube_kodu = branch and v.fkod = aside and v.fatirsno = any(still_open) and v.ckod = customer;
    update tblfatuvade v set fkod = aside where v.sube_kodu = branch and v.fkod = opened and v.fatirsno = any(closed) and v.ckod = customer;
    -- The code of files begins with the kind; number and customer follow.
    update tblevrak f set kod = opened || substr(f.kod, 2) where f.tablotipi = 11 and f.kod in (select aside || n || customer from unnest(still_open) n);
    update tblevrak f set kod = aside || substr(f.kod, 2) where f.tablotipi = 11 and f.kod in (select opened || n || customer from unnest(closed) n);
    -- The notes of a line stay where some of its goods are open.
    for kind, other in values (opened, aside), (aside, opened) loop
        update tblssatirac a set bgtip = kind
        where a.sube_kodu = branch and a.bgtip = other and a.fatno = any(numbers) and a.ckod = customer
            and (kind = opened) = exists (select from tblsthar l where l.sube_kodu = branch and l.sthar_ftirsip = opened and l.fisno = a.fatno and l.sthar_aciklama = customer and l.sira = a.sirano);
    end loop;

    if gone is not null then  -- a waybill that is gone leaves nothing
        delete from tblfatuek e where e.sube_kodu = branch and e.fkod = aside and e.fatirsno = any(gone) and e.ckod = customer;
        delete from tblfatuvade v where v.sube_kodu = branch and v.fkod = aside and v.fatirsno = any(gone) and v.ckod = customer;
        delete from tblssatirac a where a.sube_kodu = branch and a.bgtip = aside and a.fatno = any(gone) and a.ckod = customer;
        delete from tblevrak f where f.tablotipi = 11 and f.kod in (select aside || n || customer from unnest(gone) n);
        delete from tblbelgebaglanti b where b.hedef_belge_tipi = opened::int and b.hedef_carikodu = customer and b.hedef_belge_no = any(gone);
    end if;
end $$;
