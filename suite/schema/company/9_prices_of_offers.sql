-- A customer is offered the price of the list or the card. With a way to find costs, their cost would stand there instead.
update tblteklifprm set maliyet_tipi = 'U' where tip in ('2', '3') and maliyet_tipi in ('A', 'B');
