-- A customer is offered the list price. With a cost type set, the quantity of a line would bring the cost instead.
update tblteklifprm set maliyet_tipi = 'U' where tip in ('2', '3');
