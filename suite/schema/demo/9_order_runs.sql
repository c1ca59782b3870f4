-- Lines of customer orders may ask for a supplier order.
update tblsfatuprm set c_yedek18 = 'E';
