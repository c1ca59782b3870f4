/*
 * Wraps queries for scripts in a small and a full form that share one table of common members.
 * Access to a query goes through Query(), which raises once the query is gone, because wrapper and
 * query can end separately. The full wrapper also hooks script events into its query, changes its
 * login and ties an approval to a record: DoDeskhubBeforePost opens a transaction, the script
 * posts, and DoDeskhubAfterPost commits. Approvals still open are listed per thread, so that
 * TApprovalsOfRun can roll back those a script run leaves behind.
 */
#include "module/ui/scripting/query_objects.h"
#include "module/core/messages/catalogue.h"
#include "module/core/plugins/services.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/shown_field.h"
#include "module/ui/approval/policies.h"
#include "module/ui/approval/workflow_tra.h"
#include "module/ui/scripting/handles.h"
#include "module/ui/scripting/string_objects.h"
#include "platform/base/errors.h"
#include "platform/database/roles.h"
#include "platform/system/error_log.h"

namespace {
// Remembers where the field was and what it was called, not the TField itself, and looks it up at
// each access. The held value keeps the wrapper alive, so the reference to it stays valid while a
// script has only the field.
class TKorField : public TScriptObject {
public:
    TKorField(TScriptQuery& of, int place)
        : held(&of), owner(of), index(place), name(of.Query().Fields(place).FieldName())
    {}
    TKorField(TScriptQuery& of, const QString& field)
        : held(&of), owner(of), name(of.Query().FieldByName(field).FieldName())
    {}
    const TScriptMembers& Members() const override
    {
        using T = TKorField;
        static const TScriptMembers members("IKorField",
            {SCRIPT_GET(T, "FieldName", o.name), SCRIPT_GET(T, "DataType", o.Field().DataType()),
                SCRIPT_GET(T, "DisplayText", o.Field().DisplayText()),
                {"AsString", [](T& o) { return o.Field().AsString(); }, [](T& o, QString v) { o.Field().Set(v); }},
                {"AsInteger", [](T& o) { return o.Field().AsInteger(); }, [](T& o, int v) { o.Field().Set(v); }},
                {"AsFloat", [](T& o) { return o.Field().AsFloat(); }, [](T& o, double v) { o.Field().Set(v); }},
                {"AsDateTime", [](T& o) { return o.Field().AsDateTime(); },
                    [](T& o, QDateTime v) { o.Field().Set(v); }},
                {"AsVariant",
                    [](T& o) {
                        return o.Field().IsNull() ? TScriptValue::Null() : TScriptValue::From(o.Field().Value());
                    },
                    [](T& o, QVariant v) { o.Field().Set(v); }}},
            "AsVariant");
        return members;
    }
private:
    TField& Field() const  // the query may have been opened again
    {
        TXQuery& query = owner.Query();
        // The place counts only if the same name is still there. This keeps two columns with one
        // name apart: the one taken from place 3 stays the one at 3. If the columns have moved, or
        // the field was asked for by name and index is -1, the name decides.
        const bool inPlace = index >= 0 && index < query.FieldCount() && query.Fields(index).FieldName() == name;
        return AsShown(inPlace ? query.Fields(index) : query.FieldByName(name));
    }
    const TScriptValue held;
    const TScriptQuery& owner;
    const int index = -1;
    const QString name;
};

// Describes the columns the query has at the moment of the call. An index outside the range raises
// nothing here: it gives an empty name, ftUnknown or 0.
class TKorFieldDefs : public TScriptObject {
public:
    explicit TKorFieldDefs(TScriptQuery& of) : held(&of), owner(of) {}
    const TScriptMembers& Members() const override
    {
        using T = TKorFieldDefs;
        static const TScriptMembers members("IKorFieldDefs",
            {SCRIPT_GET(T, "Count", o.owner.Query().FieldCount()),
                {"Name", [](T& o, int i) { return o.At(i) ? o.At(i)->FieldName() : QString(); }},
                {"FieldNo", [](T& o, int i) { return o.At(i) ? i + 1 : 0; }},
                {"DataType", [](T& o, int i) { return o.At(i) ? o.At(i)->DataType() : ftUnknown; }},
                {"Size", [](T& o, int i) { return o.At(i) ? o.At(i)->Size() : 0; }},
                // the database keeps these three to itself
                {"Precision", [](int) { return 0; }}, {"Required", [](int) { return false; }},
                {"InternalCalcField", [](int) { return false; }}});
        return members;
    }
private:
    TField* At(int i) const { return i >= 0 && i < owner.Query().FieldCount() ? &owner.Query().Fields(i) : nullptr; }
    const TScriptValue held;
    const TScriptQuery& owner;
};
}

TXQuery& TScriptQuery::Query() const
{
    if (!query)
        RaiseGone();
    return *query.get();
}

const TScriptMembers& TScriptQuery::Common()
{
    using T = TScriptQuery;
    // The parent table of both wrappers. DbHostName and Password are here so that a script that
    // reads them gets an empty text.
    static const TScriptMembers members("",
        {SCRIPT_GET(T, "First", o.Query().First()), SCRIPT_GET(T, "Last", o.Query().Last()),
            SCRIPT_GET(T, "Next", o.Query().Next()), SCRIPT_GET(T, "Prior", o.Query().Prior()),
            SCRIPT_GET(T, "Close", o.Query().Close()), SCRIPT_GET(T, "Cancel", o.Query().Cancel()),
            SCRIPT_GET(T, "Insert", o.Query().Insert()), SCRIPT_GET(T, "Delete", o.Query().Delete()),
            SCRIPT_GET(T, "Found", o.Query().FFound), SCRIPT_GET(T, "EOF", o.Query().Eof()),
            SCRIPT_GET(T, "BOF", o.Query().Bof()), SCRIPT_GET(T, "IsEmpty", o.Query().IsEmpty()),
            SCRIPT_GET(T, "FieldCount", o.Query().FieldCount()),
            {"Fields",
                [](T& o, int i) {
                    if (i < 0 || i >= o.Query().FieldCount())
                        script::Raise(script::SubscriptOutOfRange, "Fields");
                    return new TKorField(o, i);
                }},
            {"FieldByName", [](T& o, QString name) { return new TKorField(o, name); }},
            {"MoveBy", [](T& o, int distance) { return o.Query().MoveBy(distance); }},
            {"RecSQL", [](T& o, QString sql) { return o.Query().RecSQL(sql); }},
            {"Execute", [](T& o, QString sql) { o.Query().Execute(sql); }},
            {"Params", [](T& o, uint8_t i) { return o.Query().GetParams(i); },
                [](T& o, uint8_t i, QString value) { o.Query().SetParams(i, value); }},
            {"Active", [](T& o) { return o.Query().Active(); }, [](T& o, bool open) { o.Query().SetActive(open); }},
            SCRIPT_GET(T, "KorvanProgram", o.Query().Login().program),
            SCRIPT_GET(T, "DataBaseType", o.Query().DataBaseType()),
            SCRIPT_GET(T, "DataBaseName", o.Query().DataBaseName()), SCRIPT_GET(T, "UserName", o.Query().UserName()),
            SCRIPT_GET(T, "DbHostName", QString()), SCRIPT_GET(T, "Password", QString())});
    return members;
}

// --- the small one

TKorIntXQuery::TKorIntXQuery() : FSQL(new TKorIntStrings) {}

// Keeps its SQL in a list of its own, which a script can edit without touching the query; Open
// carries the text over.
const TScriptMembers& TKorIntXQuery::Members() const
{
    using T = TKorIntXQuery;
    static constexpr auto sql = [](T& o) -> TStrings& { return static_cast<TKorStrings&>(o.FSQL.ToObject()).List(); };
    static const TScriptMembers members("IIntXQuery",
        {{"SQL", [](T& o) { return o.FSQL; },
             [](T& o, TKorStrings& list) {
                 // The given list itself is taken, not a copy, so later changes to it take effect
                 // at the next Open.
                 o.FSQL = &list;
                 o.Query().SQL.SetText(list.List().Text());
             }},
            {"Open",
                [](T& o) {
                    // Copied at each Open, because the script may have changed the list since the
                    // query last got its text.
                    o.Query().SQL.SetText(sql(o).Text());
                    o.Query().Open();
                }},
            {"RecSQL",
                [](T& o, QString text) {
                    // Written back to the list, so that SQL shows what was run and a later Open
                    // repeats it.
                    sql(o).SetText(text);
                    return o.Query().RecSQL(text);
                }}},
        nullptr, &Common());
    return members;
}

// --- the full one

// The handlers on the query; they are taken off again, since the query may outlive its wrapper.
class TKorComQuery::THooks : public TComponent {
public:
    explicit THooks(TKorComQuery& of) : TComponent(nullptr), wrapper(of) {}
    void ComQueryRetrieveData(TFetchOperation operation, bool findKeyState)
    {
        // The handler may drop the last reference to the wrapper or assign other events; these two
        // values keep both alive until the call returns.
        const TScriptValue alive(&wrapper), events = wrapper.FXQEvents;
        events.ToObject().Call("OnRetrieveData", {int(operation), findKeyState});
    }
    void BuildComQueryInfo(TXKorSet&, QString& info) { wrapper.BuildComQueryInfo(info); }
    bool retrieves = false, informs = false;
private:
    TKorComQuery& wrapper;
};

// Made at first need, so a query without events or a custom module carries no hooks.
TKorComQuery::THooks& TKorComQuery::Hooks() { return *(hooks = hooks ? hooks : new THooks(*this)); }

TKorComQuery::~TKorComQuery()
{
    if (!hooks)
        return;
    // Only handlers set through this wrapper are taken off. If the query has gone first, there are
    // none left to remove.
    if (query && hooks->retrieves)
        query->OnRetrieveData = {};
    if (query && hooks->informs)
        query->fCustomLogQueryInfo = {};
    hooks->Free();
}

void TKorComQuery::SetCQEvents(const TScriptValue& events)
{
    FXQEvents = script::Assignable(events, saSet);
    Hooks().retrieves = events.RawObject();
    // Cleared first, so that assigning Nothing switches the event off and a new object takes the
    // place of the old one.
    Query().OnRetrieveData = {};
    if (hooks->retrieves)
        Query().OnRetrieveData = Method(hooks, &THooks::ComQueryRetrieveData);
}

constexpr int FirstCustomModule = 5000;

// Numbers up to 5000 are only stored; 5001 also puts the handler on the query. It stays there when
// the number is lowered later, and with 4000, for example, BuildComQueryInfo then leaves the text
// alone.
void TKorComQuery::SetCustomMdlNo(int number)
{
    FCustomMdlNo = number;
    if (number <= FirstCustomModule)
        return;
    Hooks().informs = true;
    Query().fCustomLogQueryInfo = Method(hooks, &THooks::BuildComQueryInfo);
}

void TKorComQuery::BuildComQueryInfo(QString& info) const
{
    if (FCustomMdlNo < FirstCustomModule)
        return;
    const TSessionState& state = NeededSession().State();
    const std::pair<const char*, QString> elements[] = {{"MNo", QString::number(FCustomMdlNo)},
        {"PNo", QString::number(FCustomPrgNo)}, {"NKul", QString::number(state.KorvanUserId)},
        {"LName", state.LoginName.toUpper()}, {"PCName", state.ComputerName.toUpper()},
        {"Log", state.LogSystemActive == 'E' ? "E" : "H"}, {"OldLogRec", state.DuzeltEskiTut.toUpper()},
        {"ExPrgName", "QMT"}, {"FrmCap", FCustomCaption}};
    info = R"(<?xml version="1.0" encoding="iso-8859-9"?><KorQInfo>)";
    for (const auto& [name, value] : elements) {
        // "]]>" inside a value would close its CDATA section early. It is split over two sections,
        // the first ending after the brackets and the second beginning with the ">".
        const QString text = value.trimmed().replace("]]>", "]]]]><![CDATA[>");
        // Both arguments go into one arg call, so a "%1" inside a caption is not taken for a place
        // to fill. An empty value is written as one blank.
        info += QString("<%1><![CDATA[%2]]></%1>").arg(name, text.isEmpty() ? " " : text);
    }
    info += "</KorQInfo>\r\n";
}

namespace {
// What is needed to undo an approval: the connection to roll back and the values that the row had
// before. The row may be destroyed meanwhile, which the TRef shows.
struct TBegunApproval {
    TKorvanBaseDbConnection* connection;
    TRef<TXQuery> row;
    QVariant number, type;  // the row's own ones
};
// In the order of their beginning, so the newest is last and a run can tell its own by the length
// alone.
thread_local std::vector<TBegunApproval> begunApprovals;
}

// The approval and the row go in one transaction, which stays open until DoDeskhubAfterPost.
void TKorComQuery::DoDeskhubBeforePost(const QString& note, int module, int program)
{
    TXQuery& row = Query();
    // Nothing happens unless Deskhub is present and the row is being edited or inserted; the
    // script's Post then works without an approval.
    if (!NeededSession().State().DeskhubVarmi || row.State() < dsEdit)
        return;
    const bool isNew = row.State() == dsInsert;
    const QString state = isNew ? QString() : row.FieldByName("OnayTipi").AsString().trimmed();
    // A new row, an empty type and a type that begins with "A" go on to the approval. Another type
    // leaves the row as it is.
    if (!state.isEmpty() && state[0] != 'A')
        return;
    const QString path = ShowWorkflowPath({module, program}, row.TableName, row, isNew).trimmed();
    // Without a chosen path no transaction is begun, and DoDeskhubAfterPost will have nothing to
    // commit.
    if (path.isEmpty())
        return;
    TKorvanBaseDbConnection& connection = row.DataBase();
    // Taken before the approval writes its number and type into the row, since TakeBack must put
    // back the earlier values.
    const TBegunApproval begun{
        &connection, &row, row.FieldByName("OnayNum").Value(), row.FieldByName("OnayTipi").Value()};
    if (!BeginTransaction(&connection))
        Abort();
    try {
        TWorkFlowTra approval{.PATHKODU = path,
            .ONAYNUMARASI = isNew ? 0 : row.FieldByName("OnayNum").AsInteger(),
            .MODULNO = module,
            .PROGRAMNO = program,
            .DURUMU = wfDBeklemede,
            .DBOPTYPE = isNew ? wfOpInsert : wfOpUpdate,
            .ILKACIKLAMA = note,
            .WFONTABLES = row.TableName,
            .WFPROCESSTYPE = wfProInsert};
        // The approval comes first because only then does it have the number and the type that the
        // row is to be posted with.
        approval.ExecMainProcess(wfProNone);
        row.FieldByName("OnayNum").Set(approval.Number());
        row.FieldByName("OnayTipi").Set(QString(approval.FDBOPTYPE()));
        // Tells DoDeskhubAfterPost that this transaction is waiting for its commit.
        row.KorTransac = true;
    } catch (...) {
        // Covers the approval as well as the writing into the row, so a failure in either leaves
        // no open transaction behind.
        RollbackTransaction(&connection);
        throw;
    }
    begunApprovals.push_back(begun);
    // Takes the entry off the list when the transaction ends, by commit or by rollback. Without it
    // TApprovalsOfRun would roll back a record that was properly finished.
    connection.atEnd([&connection](bool) {
        std::erase_if(begunApprovals, [&](const TBegunApproval& known) { return known.connection == &connection; });
    });
}

// The mark is cleared before the commit, so a second call, or one without an approval before it,
// commits nothing.
void TKorComQuery::DoDeskhubAfterPost()
{
    if (NeededSession().State().DeskhubVarmi && std::exchange(Query().KorTransac, false))
        CommitTransaction(&Query().DataBase());
}

// Remembers how many approvals were open, so runs can be nested: if one is open when an inner
// script starts and that script begins another, only the second is taken back when the inner run
// ends.
TApprovalsOfRun::TApprovalsOfRun() : before(begunApprovals.size()) {}

void TApprovalsOfRun::End()
{
    if (TakeBack())
        RaiseWarning(Msg(38018, "A script has left the approval of a record unfinished: the record is not saved."));
}

// A row that is still being written can be posted again, and then asks for its approval again.
bool TApprovalsOfRun::TakeBack()
{
    const bool any = begunApprovals.size() > before;
    // The size is read anew each time, because a rollback can remove further entries through
    // atEnd.
    while (begunApprovals.size() > before) {
        // A copy, since the entry is removed before the rollback. This way a rollback that raises
        // cannot bring the loop back to the same entry for ever.
        const TBegunApproval last = begunApprovals.back();
        begunApprovals.pop_back();
        try {
            RollbackTransaction(last.connection);
            if (!last.row)
                continue;
            // The transaction is gone, so a later DoDeskhubAfterPost must not try to commit it.
            last.row->KorTransac = false;
            if (last.row->State() >= dsEdit) {
                last.row->FieldByName("OnayNum").Set(last.number);
                last.row->FieldByName("OnayTipi").Set(last.type);
            }
        } catch (const std::exception& error) {
            // Logged and not raised, so that one failure does not keep the remaining approvals
            // from being rolled back.
            LogError("script", error.what());
        }
    }
    return any;
}

static void SetScriptPolicy(const QString& table, TWFPLCProcessType process)
{
    // Dropped in both cases, so adding replaces a policy of the same name that is already there.
    DropPolicy(table, Database(), "QMTWFPLC_");
    if (process == wfPlcAdd)
        AddPolicy(table, Database(), "QMTWFPLC_");
}

// An empty database name means that the query has no login of its own; the session's then serves
// as the starting point.
static db::Login LoginOf(const TXQuery& query)
{
    return query.Login().database.empty() ? NeededSession().Login() : query.Login();
}

// Changes a copy of the whole login, so a script can set one part, such as the user, and the rest
// is still filled in. The session's login goes along to AskedFor.
static void ChangeLogin(TXQuery& query, const std::function<void(db::Login&)>& change)
{
    db::Login login = LoginOf(query);
    change(login);
    query.SetLogin(db::AskedFor(std::move(login), NeededSession().Login()));
}

static void ChangeCompany(TXQuery& query, const QString& name)
{
    ChangeLogin(query, [&](db::Login& login) { login.company = name.toLower().toStdString(); });
}

// Passwords lie in the password file of the machine, and nowhere else.
static void LoginWithoutPassword(const QString& password)
{
    // An empty password passes, so calls that must fill the argument can hand over an empty text.
    if (!password.isEmpty())
        RaiseWarning(Msg(38002, "A script cannot give a database password: put it into the password file."));
}

const TScriptMembers& TKorComQuery::Settings()
{
    using T = TKorComQuery;
    static const TScriptMembers members("",
        {SCRIPT_FIELD(T, "TableName", o.Query().TableName), SCRIPT_FIELD(T, "SuppTableName", o.Query().SuppTableName),
            SCRIPT_FIELD(T, "SuppFieldCount", o.Query().SuppFieldCount),
            SCRIPT_FIELD(T, "ExtraFields", o.Query().ExtraFields),
            SCRIPT_FIELD(T, "LockDateFields", o.Query().LockDateFields),
            SCRIPT_FIELD(T, "AfterOpenOpr", o.Query().AfterOpenOpr),
            SCRIPT_FIELD(T, "AfterInsertOpr", o.Query().AfterInsertOpr),
            SCRIPT_FIELD(T, "AfterUpdateOpr", o.Query().AfterUpdateOpr),
            SCRIPT_FIELD(T, "AfterDeleteOpr", o.Query().AfterDeleteOpr),
            SCRIPT_FIELD(T, "DeleteWarning", o.Query().DeleteWarning),
            SCRIPT_FIELD(T, "ReportQuery", o.Query().ReportQuery),
            SCRIPT_FIELD(T, "RightChecking", o.Query().RightChecking), SCRIPT_FIELD(T, "FromGrid", o.Query().FromGrid),
            SCRIPT_FIELD(T, "KorTransac", o.Query().KorTransac), SCRIPT_FIELD(T, "DefaultDatabase", o.defaultDatabase),
            SCRIPT_FIELD(T, "CustomPrgNo", o.FCustomPrgNo), SCRIPT_FIELD(T, "CustomCaption", o.FCustomCaption),
            {"CustomMdlNo", [](T& o) { return o.FCustomMdlNo; }, [](T& o, int number) { o.SetCustomMdlNo(number); }},
            {"PacketSize", [](T& o) { return o.Query().PacketSize; },
                [](T& o, int rows) { o.Query().PacketSize = std::max(rows, 1); }},
            {"Log", [](T& o) { return o.Query().Log(); }, [](T& o, bool on) { o.Query().SetLog(on); }},
            {"IsItDeskHub", [](T& o) { return o.Query().IsItDeskhub(); },
                [](T& o, bool on) { o.Query().SetDeskhubMarker(on); }},
            {"DatabaseName", [](T& o) { return o.Query().DataBaseName(); },
                [](T& o, QString name) { ChangeCompany(o.Query(), name); }},
            {"DatabaseType", [](T& o) { return o.Query().DataBaseType(); },
                [](T& o, TDataBaseType kind) { ChangeLogin(o.Query(), [&](db::Login& l) { l.kind = kind; }); }},
            {"KorvanProgram", [](T& o) { return o.Query().Login().program; },
                [](T& o, TKorvanProgram family) { ChangeLogin(o.Query(), [&](db::Login& l) { l.program = family; }); }},
            {"UserName", [](T& o) { return o.Query().UserName(); },
                [](T& o, QString name) { ChangeLogin(o.Query(), [&](db::Login& l) { l.user = name.toStdString(); }); }},
            {"DBHostName", [](T& o) { return QString::fromStdString(LoginOf(o.Query()).host); },
                [](T& o, QString name) { ChangeLogin(o.Query(), [&](db::Login& l) { l.host = name.toStdString(); }); }},
            {"Password", [] { return ""; }, [](QString password) { LoginWithoutPassword(password); }},
            {"SwitchMultiLogin",
                [](T& o, TKorvanProgram family, TDataBaseType kind, QString host, QString name, QString user,
                    QString password) {
                    // Comes first, so a refused password leaves the query's login unchanged.
                    LoginWithoutPassword(password);
                    ChangeLogin(o.Query(), [&](db::Login& l) {
                        l.program = family;
                        l.kind = kind;
                        // An empty host or user means "as before"; program and kind are always
                        // replaced.
                        l.host = host.isEmpty() ? l.host : host.toStdString();
                        l.user = user.isEmpty() ? l.user : user.toStdString();
                    });
                    ChangeCompany(o.Query(), name);
                }},
            {"SwitchIPS",
                [](T& o, int family, int kind, int, QString name, QString user, QString password, int session) {
                    // Called through the script table, so both ways of switching share the same
                    // checks. The empty host keeps the present one, and the session number follows
                    // as the key only when the switch has succeeded.
                    o.Call("SwitchMultiLogin", {family, kind, "", name, user, password});
                    o.Query().SetIPSKey(QString::number(session));
                }},
            {"IPSSessionId", [](T& o) { return TScriptValue(o.Query().IPSSessionId()).ToInt(); },
                [](T& o, int id) { o.Query().SetIPSKey(QString::number(id)); }}},
        nullptr, &Common());
    return members;
}

static bool FindKeyOf(TXQuery& query, const TKorStrings& values)
{
    constexpr int MostKeys = 21;
    if (values.List().Count() > MostKeys)
        script::Raise(script::InvalidCall, "FindKey");
    QStringList keys;
    // Only values marked 1 take part, but the others keep their place as empty texts: A, B, C with
    // the marks 1, 0, 1 become A, empty, C. The keys go by position, so leaving B out would shift
    // C.
    for (int i = 0; i < values.List().Count(); i++)
        keys += values.Mark(i) == 1 ? values.List()[i] : QString();
    return query.FindKey(keys);
}

// Gives True or raises a warning with the reason; a script never gets False from it.
static bool ConnectionTest(TXQuery& query)
{
    try {
        query.OpenForTestConnection();
    } catch (const std::exception& error) {
        RaiseWarning(QString("Bağlantı kurulamadı.\r\n") + error.what());
    }
    return true;
}

const TScriptMembers& TKorComQuery::Members() const
{
    using T = TKorComQuery;
    const auto noBuffers = [](TScriptArgs) {
        script::Raise(script::PermissionDenied, "Buffer");
    };  // they are addresses
    // Lists taken from SQL or MasterFields are built on the query's own ones, while assigning a
    // list copies only its text. SetFieldData and AssignFieldDefs accept a call and do nothing.
    static const TScriptMembers members("IKorCommonQuery",
        {SCRIPT_GET(T, "Open", void(o.Query().RecSQL(o.Query().SQL.Text()))), SCRIPT_GET(T, "Post", o.Query().Post()),
            {"Edit",
                [](T& o) {
                    // Without a table name, master fields or an open query the call is passed over
                    // silently, so a script that needs to know must read State afterwards.
                    if (TXQuery& q = o.Query();
                        !q.TableName.trimmed().isEmpty() && q.MasterFields.Count() && q.Active())
                        q.Edit();
                }},
            {"SQL", [](T& o) { return new TKorStrings(o.Query(), o.Query().SQL, &o); },
                [](T& o, TKorStrings& list) { o.Query().SQL.SetText(list.List().Text()); }},
            {"SQLText", [](T& o) { return o.Query().SQL.Text(); },
                [](T& o, QString text) { o.Query().SQL.SetText(text); }},
            {"MasterFields", [](T& o) { return new TKorStrings(o.Query(), o.Query().MasterFields, &o); },
                [](T& o, TKorStrings& list) { o.Query().MasterFields.SetText(list.List().Text()); }},
            {"MasterFieldText", [](T& o) { return o.Query().MasterFields.Text(); },
                [](T& o, QString text) { o.Query().MasterFields.SetText(text); }},
            SCRIPT_GET(T, "IsCursonOpen", o.Query().Active()), SCRIPT_GET(T, "State", o.Query().State()),
            SCRIPT_GET(T, "RecStatus", o.Query().State()), SCRIPT_GET(T, "FieldDefs", new TKorFieldDefs(o)),
            SCRIPT_GET(T, "GetFilter", o.Query().GetFilter()), SCRIPT_GET(T, "IntXqAdr", HandleForScript(o.Query())),
            SCRIPT_GET(T, "Clone", new TKorComQuery(o.Query().Clone())),
            SCRIPT_GET(T, "ConnectionTest", ConnectionTest(o.Query())),
            {"MakeQueryUniDirect", [](T& o) { o.Query().InSteps = true; }},
            {"NextEOFCheck", [](T& o, bool check) { o.Query().Next(check); }},
            {"PriorBOFCheck", [](T& o, bool check) { o.Query().Prior(check); }},
            {"FindKey", [](T& o, TKorStrings& values) { return FindKeyOf(o.Query(), values); }},
            {"FindValues", [](T& o, uint8_t i) { return o.Query().GetFindValues(i); }},
            {"WhereValues", [](int) { return ""; }},
            {"CQEvents", [](T& o) { return o.FXQEvents; }, [](T& o, TScriptValue events) { o.SetCQEvents(events); }},
            {"DateTimeToDB", [](QDateTime date) { return FormatDateStr(date); }},
            {"FloatToDB", [](double value) { return FloatToSQLStr(value); }},
            {"DoDeskhubBeforePost",
                [](T& o, QString note, int module, int program) { o.DoDeskhubBeforePost(note, module, program); }},
            {"DoDeskhubAfterPost", [](T& o) { o.DoDeskhubAfterPost(); }},
            {"AddDeskHubPolicy", [](QString table) { SetScriptPolicy(table, wfPlcAdd); }},
            {"DropDeskHubPolicy", [](QString table) { SetScriptPolicy(table, wfPlcDrop); }}, {"GetRecord", noBuffers},
            {"GetFieldData", noBuffers}, {"FreeRecordBuffer", noBuffers}, SCRIPT_GET(T, "GetRecordSize", 0),
            {"SetFieldData", [](int, int) {}}, {"AssignFieldDefs", [](int) {}}},
        nullptr, &Settings());
    return members;
}
