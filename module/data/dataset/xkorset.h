// A table or statement as rows that can be read, moved through and written. The statements for writing are made from
// the fields.
#pragma once
#include "module/data/dataset/query_types.h"
#include "platform/base/dataset.h"
#include "platform/base/string_list.h"
#include "platform/database/connection.h"

struct EKorDataBaseError;
struct TLastErr {
    QString ErrMes, ErrSQL;
};  // of the last statement; kept until the next one

class TXKorSet : public TDataSet {
public:
    explicit TXKorSet(TComponent* owner = nullptr);
    ~TXKorSet() override;
    TStrings SQL;                                                   // a change closes the dataset
    void Open();                                                    // nothing when open; a text without rows is run
    void Open(const QString& lockTable, const QString& lockWhere);  // first locks these rows until the transaction ends
    void Close();                                                   // drops what is not posted
    void ReFresh();                                                 // keeps the row by its key
    bool Active() const;
    void SetActive(bool open) { open ? Open() : Close(); }
    void First();
    void Last();
    void Next(bool stayAtEnd = false);  // with stayAtEnd the last row stays current and Eof false
    void Prior(bool stayAtStart = false);
    int MoveBy(int distance) override;
    bool Eof() const;  // a move went past the last row; its fields stay readable
    bool Bof() const;
    bool IsEmpty() const;
    int RowCount() const override;  // in memory: more may follow where a table is read in pages
    int RowIndex() const override;
    QString RowText(int row, int field) const override;
    QVariant RowValue(int row, int field) const override;
    bool ReadOn(bool before = false) override;
    bool MoreRows() const;  // others follow the last one
    // the server keeps them ready (InSteps): read on soon. A reading that fails closes the dataset
    bool HoldsReading() const;
    void Insert();
    bool Edit() override;
    void Post();
    void Cancel();
    void Delete();
    TDataSetState State() const override;
    TField* FindField(const QString& name) override;
    TField* FindField(const QString& prefix, const QString& name);  // "PREFIXNAME", else "NAME"
    TField& Fields(int index) override;
    int FieldCount() const override;
    bool CanModify() const override;
    bool IsExtraField(const QString& name);  // a column that the table lacks; raises for an unknown name
    bool IsAutoInc(const TField& field);     // the database gives its value
    bool Log() const;
    void SetLog(bool on);
    void SetLogIfEnabled(bool on);         // obeys the session's switch
    void SetOptions(int option, bool on);  // kept, no effect

    // Where the dataset works: the session's database unless set. A change closes it.
    const db::Login& Login() const;
    void SetLogin(const db::Login& login);
    QString DataBaseName() const;  // the company
    void SetDataBaseName(const QString& company);
    TDataBaseType DataBaseType() const;
    QString UserName() const;
    QString IPSSessionId() const;
    void SetIPSKey(const QString& key);  // a connection of its own, outside the caller's transaction

    bool FFound = false;              // the last open or search found a row
    QString TableName, OprTableName;  // read and written; OprTableName replaces it in writes
    TStrings MasterFields;            // key fields; "X DESC" sorts, "*X" sorts without being a key
    // 1:1 row of a second table, joined by the first key fields; all fields are then called TABLE.COLUMN
    QString SuppTableName;
    int SuppFieldCount = 0;  // how many key fields join it; 0 is one
    QString ExtraFields;     // "A;B": texts in memory when the table lacks them
    // "Column=value" wins over every other value; "Sube_Kodu=n" is the branch of the whole query
    TStrings DefaultDBValues;
    QString DefDBValExceptions;  // "A;B" or "TABLE.A": no session value here
    QString LockDateFields;      // "A;B": dates that must lie in the open period
    bool GetLastRecordId = false;
    QString SequenceName;
    int LastRecordId = -1;  // the new key after Post or Execute
    // for datasets of a form: ask for the program's right, ask before a delete
    bool RightChecking = true, DeleteWarning = true;
    bool FIsReadOnly = false, KorTransac = false, FisDataImporting = false;
    TAfterOpenOpr AfterOpenOpr = aoFirst;
    TAfterInsertOpr AfterInsertOpr = aiInsert;
    TAfterUpdateOpr AfterUpdateOpr = auNext;
    TAfterDeleteOpr AfterDeleteOpr = adFirst;
    int PacketSize = 250;  // rows of a first page
    bool InSteps = false;  // rows of any SELECT come in pages; who shows them reads on to the end soon
    TLastErr LastErr;

    using Event = TEvent<TXKorSet&>;
    Event AfterOpen, BeforeInsert, AfterInsert, BeforePost, AfterPost, BeforeCancel, AfterCancel, BeforeDelete,
        AfterDelete;
    // An engine that writes the row with all that belongs to it, in the place of the dataset, which then lets the row
    // go. What follows the commit belongs into AfterPost: windows may open there, and the next row may begin.
    Event WriteRow;
    TEvent<TFetchOperation, bool> OnRetrieveData;  // for the string grid: opened, moved, posted, deleted; by a search
    TEvent<TFetchOperation> OnNavigateData2;
    TEvent<> OnActivated;
    // values of the key fields, one a line; "FIELD:value" lines; TQueryType
    TEvent<const QString&, const QString&, int> OnDataChanged;
    TEvent<TXKorSet&, QString&> OnGridSQLGenereted;  // the statement of a page, may be replaced
    TEvent<TXKorSet&, int> FOnPluginNotify;
    Event fOnMasterFieldValuesChanged;
    TEvent<TXKorSet&, QString&> fCustomLogQueryInfo;  // what the log says about who runs a statement, may be replaced
protected:
    struct Rows;                                              // what was read, and the row being written
    virtual QString Statement() const { return SQL.Text(); }  // what Open sends
    void Show(std::unique_ptr<db::Result> result);            // opens on rows that are here already
    TKorvanBaseDbConnection& Connection() const;              // with the branch and the log information of this dataset
    std::unique_ptr<class TSteppedReading> BeginSteps(const QString& sql) const;  // null: the rows are read at once
    void Keep(const EKorDataBaseError& error);                                    // for LastErr
    void Leave();  // before a move: a changed row is posted, an untouched new one dropped
    bool Find(const QStringList& keys);
    void PostRow(bool moveOn);
    void Write(TQueryType type, bool moveOn);
    std::vector<struct TRowStatement> TakeRow(TQueryType type);  // for the batch writer: the row counts as posted
    void Run(const std::vector<struct TRowStatement>& statements, struct TOwnRow& row);
    std::unique_ptr<Rows> rows;
private:
    struct Wanted;
    struct FirstRows;
    FirstRows ReadFirst(TKorvanBaseDbConnection& connection, const QString& lockTable, const QString& lockWhere);
    void ShowFirst(FirstRows first);
    void MakeFields();
    void FindKeysOfOrder();
    void ReadPage(bool backwards);
    void ReadStep();
    void ReadByKey(bool backwards);
    std::unique_ptr<db::Result> ReadExact(const std::vector<Wanted>& keys);
    void ShowOnly(std::unique_ptr<db::Result> row);
    void MoveTo(int row);
    void Told(TFetchOperation operation, bool bySearch = false);
    void Drop();
    void KeepRow(std::unique_ptr<db::Result> row, bool isNew);  // what was written becomes the current row
    void MoveOn(TQueryType after);
    friend class TXField;
    friend class TRowWriter;
    friend class TKorBatchInsertUpdate;
};
