"""Parses statements written for SQL Server and Oracle. Reads "dialect TAB statement" records, ended by a zero byte; prints what fails."""
import sys
import sqlglot

wrong = 0
for record in filter(None, sys.stdin.buffer.read().decode().split("\0")):
    dialect, statement = record.split("\t", 1)
    try:
        sqlglot.parse_one(statement, read=dialect)
    except Exception as error:
        wrong += 1
        print(f"{dialect}: {statement}\n    {error}")
sys.exit(wrong)
