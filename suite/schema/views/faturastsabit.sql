-- All that a document line needs of a stock, in one read: the card, its extension and its two further units of measure.
create view faturastsabit as
select card.*, i.pay as ibr_pay, i.payda as ibr_payda, i.olcubirimi as ibr_olcubirimi, l.pay as lbr_pay, l.payda as lbr_payda, l.olcubirimi as lbr_olcubirimi
from (stsabit join stsabitek using (stok_kodu)) as card
left join tblstbirim i on i.inckeyno = card.i_yedek1
left join tblstbirim l on l.inckeyno = card.l_yedek1;
