/*
 * Drains everything the server sends back for one dispatch and sorts it into results, the first
 * refusal and two flags. AnswerReader pulls one answer after another until none is left or the
 * pipeline's sync arrives; single rows are gathered until the statement's end closes them into one
 * result. An error does not stop the reading, since libpq needs the remaining answers collected
 * before the connection takes its next command.
 */
#include "platform/database/postgres/answers.h"
#include "platform/database/cancel.h"
#include "platform/database/test_case.h"
#include <libpq-fe.h>

namespace db {
static bool ChangesTable(std::string_view done)
{
    return done == "CREATE TABLE" || done == "ALTER TABLE" || done == "DROP TABLE";
}

namespace {
class AnswerReader {
public:
    AnswerReader(pg_conn* server, const Sent& sent)
        : server(server), sent(sent), inPipeline(PQpipelineStatus(server) != PQ_PIPELINE_OFF)
    {}
    void read();
    Answers all;

private:
    Answer next();
    void take(Answer answer);
    void takeRow(const PGresult* row);
    void takeEnd(Answer end);
    void feedCopy();
    void skipCopy();

    pg_conn* const server;
    const Sent& sent;
    const bool inPipeline;
    GatheredRows rows;
    size_t answered = 0;
};
}

void AnswerReader::read()
{
    while (Answer answer = next()) {
        if (PQresultStatus(answer.get()) == PGRES_PIPELINE_SYNC) {
            PQexitPipelineMode(server);
            return;
        }
        take(std::move(answer));
    }
}

// None: that was all. In a pipeline the end of each statement comes as none, too, and the next one follows.
Answer AnswerReader::next()
{
    // Inside a pipeline one null only closes a statement; two in a row mean that nothing more is
    // queued.
    for (int ends = 0; ends < 2; ends++) {
        if (sent.rowByRow)
            PQsetSingleRowMode(server);  // counts for one statement
        if (Answer answer{PQgetResult(server)})
            return answer;
        if (!inPipeline || PQstatus(server) != CONNECTION_OK)
            break;
    }
    return {};
}

void AnswerReader::take(Answer answer)
{
    switch (PQresultStatus(answer.get())) {
    case PGRES_FATAL_ERROR:
    case PGRES_BAD_RESPONSE:
        if (!all.refusal)
            all.refusal = std::move(answer);
        break;
    case PGRES_PIPELINE_ABORTED: break;
    case PGRES_COPY_IN: feedCopy(); break;
    case PGRES_COPY_OUT: skipCopy(); break;
    case PGRES_SINGLE_TUPLE: takeRow(answer.get()); break;
    default: takeEnd(std::move(answer));
    }
}

void AnswerReader::takeRow(const PGresult* row)
{
    if (all.tooLarge || rows.add(row))
        return;
    // Rows that still arrive are dropped, but reading goes on to the statement's end.
    all.tooLarge = true;
    CancelStatementOf(std::this_thread::get_id());
}

void AnswerReader::takeEnd(Answer end)
{
    Answer answer = rows.take(std::move(end));
    const std::string_view done = PQcmdStatus(answer.get());
    all.changedTable |= ChangesTable(done);
    // A prepare answers with success and an empty command tag, so it is not counted. With before =
    // 2, the answers counted 0 and 1 are dropped and the third is the caller's first.
    const bool isPreparation = PQresultStatus(answer.get()) == PGRES_COMMAND_OK && done.empty();
    if (!isPreparation && answered++ >= sent.before)
        HearAnswer(sent.text, *all.results.emplace_back(ResultOf(std::move(answer))));
}

void AnswerReader::feedCopy()
{
    if (sent.sendRows)
        sent.sendRows();
    // Null completes the COPY; a text makes the server fail it, and that error comes back as the
    // refusal.
    PQputCopyEnd(server, sent.sendRows ? nullptr : "rows are written with insertMany");
}

void AnswerReader::skipCopy()
{
    for (char* row; PQgetCopyData(server, &row, 0) > 0;)
        PQfreemem(row);
}

Answers ReadAnswers(pg_conn* server, const Sent& sent)
{
    AnswerReader reader(server, sent);
    reader.read();
    return std::move(reader.all);
}
}
