-- The lines of documents that their users have finished, of all branches. Whoever lists, sums, plans or posts reads these. While a
-- document is typed its lines hold goods already, so balances and what is open of an order count all lines, in the tables.
-- Some lines have no header at all: vouchers, production, headers that were cleared away.
create view tblsthartamam as
select * from tblsthar t
where not exists (select from tblfatuirs h where h.update_kodu = 'Y' and h.ftirsip = t.sthar_ftirsip and h.fatirs_no = t.fisno
    and t.sube_kodu = any(k_branches_of_lines(h.ftirsip, h.sube_kodu, h.kapatilmis))
    and case when t.sthar_ftirsip in ('8', '9') then coalesce(h.yedek, ' ') = coalesce(t.c_yedek6, ' ') else h.cari_kodu = t.sthar_aciklama end);

create view tblsipatratamam as
select * from tblsipatra t
where not exists (select from tblsipamas h where h.update_kodu = 'Y' and h.ftirsip = t.sthar_ftirsip and h.fatirs_no = t.fisno
    and t.sube_kodu = any(k_branches_of_lines(h.ftirsip, h.sube_kodu, h.kapatilmis)) and h.cari_kodu = t.sthar_aciklama);

create view tbltekliftratamam as
select * from tbltekliftra t
where not exists (select from tblteklifmas h where h.update_kodu = 'Y' and h.ftirsip = t.sthar_ftirsip and h.fatirs_no = t.fisno
    and t.sube_kodu = any(k_branches_of_lines(h.ftirsip, h.sube_kodu, h.kapatilmis)) and h.cari_kodu = t.sthar_aciklama);

create view tblproformatratamam as
select * from tblproformatra t
where not exists (select from tblproformamas h where h.update_kodu = 'Y' and h.ftirsip = t.sthar_ftirsip and h.fatirs_no = t.fisno
    and h.sube_kodu = t.sube_kodu and h.cari_kodu = t.sthar_aciklama);

-- As with tables, the names without TBL show the session's branch, of orders the shared ones as well.
create view sthartamam as select * from tblsthartamam where sube_kodu = k_sube();
create view sipatratamam as select * from tblsipatratamam where sube_kodu in (k_sube(), -1);
create view tekliftratamam as select * from tbltekliftratamam where sube_kodu = k_sube();

-- What a movement is for the cost of its stock (MALIYETTURU). All methods and reports ask here.
--
--     nothing  it doesn't count: waybills that wait beside their invoice (N), and the freight of what was delivered
--     D, B     a transfer, inside a branch or between two: documents of the kinds 8 and 9 that are no slips, and slips of the type B
--     E        an amount without a quantity
--     F        one that a customer or supplier bills or is billed; the costs of a stock ask once which of these count
--     L        a return, which has a cost of its own: the types L and M, and waybills of returns, whatever their type
--     W        a purchase that waits for its invoice, and nobody has said a price (S: it is that of the last purchase): it costs what such goods do.
--              Free goods are a gift, and so is what somebody says to cost 0
--     J        all others
--
-- And when: on the day on which the goods moved (MALIYETTARIHI), in the order of those keys (MALIYETSIRASI). A waybill's goods keep both in its invoice, and
-- in each of several, the one that was entered first before the others. An opening was there when its day began.
create view tblmaliyethareket as
select t.*, case
    when t.sthar_htur = 'N' then null
    when t.sthar_htur = 'E' then case
        when t.sthar_ftirsip is null and t.sthar_gckod = 'C' and t.sthar_nf <> 0 then null
        when t.sthar_ftirsip in ('1', '2', '3', '4') then 'F'
        else 'E' end
    when t.sthar_htur = 'B' or t.sthar_ftirsip in ('8', '9') and t.sthar_bgtip = 'I' and coalesce(t.c_yedek6, ' ') in (' ', 'D') then
        case t.c_yedek6 when 'D' then 'D' else 'B' end
    when t.sthar_htur in ('L', 'M') then 'L'
    when t.sthar_ftirsip in ('3', '4') and exists (select from tblfatuirs h where h.sube_kodu = t.sube_kodu and h.ftirsip = t.sthar_ftirsip
        and h.fatirs_no = t.fisno and h.cari_kodu = t.sthar_aciklama and h.tipi in (4, 5)) then 'L'
    when t.sthar_ftirsip = '4' and t.sthar_gcmik > coalesce(t.sthar_malfisk, 0)
        and (left(t.soyleyen, 1) = 'S' or t.sthar_bf = 0 and coalesce(left(t.soyleyen, 1), '-') <> 'E') then 'W'
    else 'J' end as maliyetturu,
    k_goods_day(t.sthar_tarih, t.sthar_ftirsip, t.irsaliye_no, t.irsaliye_tarih, t.maltarihi) as maliyettarihi,
    coalesce(
        case when t.sthar_ftirsip = 'Z' and t.sthar_htur = 'A' then 0 end,
        case when t.sthar_ftirsip = '2' and (t.irs_inckeyno > 0 or t.malsirasi is not null) then (select nullif(part.irs_inckeyno, 0) from tblsthar part
            where part.inckeyno = case when t.irsaliye_no <> '' and t.irs_inckeyno > 0 then t.irs_inckeyno else t.malsirasi end) end,
        case when t.sthar_ftirsip in ('1', '2') and t.irsaliye_no <> '' and t.irs_inckeyno > 0 then t.irs_inckeyno end,
        t.malsirasi, t.inckeyno) as maliyetsirasi
from tblsthartamam t;

-- What a stock cost when it was last bought, in each branch, without VAT: with its discounts, and before them. What was never bought cost
-- what it came in for otherwise, where a count tells last of all; gifts, customers' returns and transfers tell nothing. Stocks that have not come in yet keep what was carried over.
-- Whoever corrects a purchase names it (kind, number and supplier), and hears what was paid elsewhere.
create or replace function k_last_prices(p_stock text, p_branch int, p_variant text, p_kind text default null, p_number text default null, p_supplier text default null)
returns table (net numeric, gross numeric) language sql stable rows 1 set search_path from current as $$
    with receipts as not materialized (
        select * from tblmaliyethareket
        where stok_kodu = p_stock and sube_kodu = p_branch and yapkod is not distinct from p_variant and sthar_gckod = 'G' and sthar_gcmik <> 0 and sthar_nf > 0 and maliyetturu = 'J'
            and (sthar_ftirsip = p_kind and fisno = p_number and sthar_aciklama = p_supplier) is not true)
    select k_net_price(t.sthar_nf, t.sthar_bf, t.sthar_dovtip, t.sthar_dovfiat, d.sthar_dovnf, t.sthar_gcmik, t.sthar_malfisk, t.sthar_satisk, t.sthar_satisk2, t.stra_satisk3, t.stra_satisk4, t.stra_satisk5, t.stra_satisk6),
        k_gross_price(t.sthar_bf, t.sthar_kdv, d.f_yedek6, (select max(h.kdv_dahilmi) from tblfatuirs h where h.ftirsip = t.sthar_ftirsip and h.fatirs_no = t.fisno and h.cari_kodu = t.sthar_aciklama
            and t.sube_kodu = any(k_branches_of_lines(h.ftirsip, h.sube_kodu, h.kapatilmis))), t.otvturu, t.redmik)
    from (
        (select * from receipts where sthar_ftirsip in ('2', '4') order by maliyettarihi desc, maliyetsirasi desc, inckeyno desc limit 1)
        union all
        (select * from receipts where sthar_ftirsip in ('2', '4') is not true order by (sthar_htur = 'D') is true, maliyettarihi desc, maliyetsirasi desc, inckeyno desc limit 1)
        limit 1) t
    left join tblkalemdetay d on d.refinckeyno = t.inckeyno and d.tablotipi = 1
$$;

create view tblsongiris as
select p.stok_kodu, p.sube_kodu, p.yapkod,
    coalesce(last.net, p.son_gir_net_fiat) as son_gir_net_fiat, coalesce(last.gross, p.son_gir_br_fiat) as son_gir_br_fiat
from tblstokph p left join lateral k_last_prices(p.stok_kodu, p.sube_kodu, p.yapkod) last on true
where p.depo_kodu = 0;
