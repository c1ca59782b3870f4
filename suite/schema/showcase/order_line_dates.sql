-- Each line of an order has a delivery date of its own, from which its loading date follows and for which the master schedule can promise.
update tblsfatuprm set siphertes = 'E';
update tblafatuprm set siphertes = 'E';
