-- Every tag with what carries it.
create view hashtag as
select m.tagid, m.tag, t.inckeyno as tagtraid, t.taggeddata, t.tagtype, t.modulid, t.programid, t.paramvalue
from tblhashtagmas m
join tblhashtagtra t on t.tagid = m.tagid;
