-- The machines of stations, as capacity is planned for them and as they are scheduled.
create view mrpmakine_for_kapasite as
select inckeyno, istkodu, demir_kodu, demir_ismi, demir_kodu as makine_kodu, demir_ismi as makine_adi, durum, makinetipi, makinesayisi, islemcisayisi, uretmiktari, cari_kod
from mrpmakine;
create view mrpmakine_for_cizelge as select * from mrpmakine_for_kapasite;
