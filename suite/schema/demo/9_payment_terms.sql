-- The terms of the demo's contract, as their card shows them.
update tblkrtsoztra t set sube_kodu = m.sube_kodu, sozlesmekodu = m.sozkod, sozlesmetarihi = m.bastar, kesintiler = 'KOM'
from tblkrtsozmas m where m.inckeyno = t.krtsozmasinckeyno and t.kesintiler is null;
