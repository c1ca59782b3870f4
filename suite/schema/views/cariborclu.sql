-- Customers who owe something.
create view cariborclu as
select cari_kod, cari_isim, cm_borct - coalesce(cm_alact, 0) as bakiye from casabit where cm_borct - coalesce(cm_alact, 0) >= 0.01;
