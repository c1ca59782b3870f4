// Who works when. A shift is a list of activities; shift plans say which shifts hold for the factory, a station, a
// machine or a resource, on which days.
#pragma once
#include "module/mrp/rules/params/periods.h"
#include <QDateTime>
#include <QStringList>
#include <map>
#include <vector>

enum TERPActivityType : uint8_t { eatWorking, eatBreak, eatLunchBreak, eatStopping, eatOvertime };
enum TERPRelatedType : uint8_t { ertPlantWork, ertStation, ertMachine, ertProductionResource };
enum TERPMachineType : uint8_t {
    emtSingleProcessor,
    emtMultipleProcessor,
    emtSubcontractor,
    emtOven,
    emtContinuousOven,
    emtAssemblyLine,
    emtManuelAssembly,
    emtBoiler,
    emtRobot
};

// the letters that tables hold, in the order of the values; any other one reads as the first
inline constexpr std::string_view ERPActivityTypeCodes = "ABCDE", ERPRelatedTypeCodes = "FIMK";

struct TERPShiftActivity {
    TERPActivityType ActivityType = eatWorking;
    // In seconds from the midnight with which the shift's day begins: 30 hours is six o'clock on the next day.
    int StartTime = 0, EndTime = 0;
    bool IsFullTime = false;  // 24 hours; what follows in the shift does not count

    // Of the times of day that are stored; "ends on the next day" holds for a time after midnight, too.
    static TERPShiftActivity Of(TERPActivityType kind, QTime start, QTime end, bool IsFullTime, bool IsEndNextDay);
    bool IsEndNextDay() const;
};
bool IsActivityCounted(TERPActivityType kind, bool OvertimeUsage);  // as working time

struct TERPShift {
    QString Code, Description;
    std::vector<TERPShiftActivity> Activities;  // those of the same day first, then by their end

    QDateTime StartTime(QDate day) const;  // none for a shift without activities
    QDateTime EndTime(QDate day) const;
    bool IsEndNextDay() const;
    double TotalWorkingTimeAsSecond(bool OvertimeUsage) const;
};

struct TERPShiftPlan {
    TERPRelatedType RelatedType = ertPlantWork;
    QString ReletedCode;
    QDate StartDate, EndDate;  // no end: for good
    int DayOfWeek = 8;         // 1 Monday to 7 Sunday; 8 every day
    QStringList Shifts;        // codes, in their order; an unknown one adds nothing
};

struct TERPWorkCentre {  // whose time is asked: by itself the factory's
    TERPRelatedType RelatedType = ertPlantWork;
    QString RelatedCode, StationCode;
    TERPMachineType MachineType = emtSingleProcessor;
};

// The plans of one set. Of an object's plans the one that began last holds; where it has none for a day, that of its
// station, and then of the factory. A subcontractor without a plan works day and night.
class TERPShiftPlanEngine {
public:
    struct TOptions {
        QString PlantCode;           // of the factory's own plans
        bool OvertimeUsage = false;  // overtime is working time
        bool forMPS = false;         // a factory without plans rests; otherwise asking for its time raises a warning
    };
    TERPShiftPlanEngine(const std::vector<TERPShift>& shifts, std::vector<TERPShiftPlan> plans, TOptions pOptions);
    // Of the session's factory. 0: the default set.
    static TERPShiftPlanEngine Load(int VardiyaPlaniTaslakId, bool FazlaMesaiKullanilsin, bool forMPS = false);

    bool HasPlans() const { return !plansOf.empty(); }
    bool IsWorkingDay(QDate day, const TERPWorkCentre& centre = {}) const;
    std::vector<QDate> WorkingDayListBetweenDates(QDate first, QDate last, const TERPWorkCentre& centre = {}) const;
    // From the first midnight to the one that ends the last day. Where a night shift runs into the first shift of the
    // next day it ends at midnight.
    double WorkingSeconds(QDate first, QDate last, const TERPWorkCentre& centre) const;

private:
    struct TWork {  // a plan, with what counts of its shifts
        QDate StartDate, EndDate;
        int DayOfWeek = 8;
        std::vector<TERPShiftActivity> Activities;
        int Begins = INT_MAX;  // the first activity of the first shift, whatever it is
    };
    using TWorkList = std::vector<TWork>;
    struct TCalendar {  // the plans to look through for a centre, one list after the other
        std::vector<const TWorkList*> lists;
        bool worksAlways = false;  // where they have nothing
        const TERPShiftPlanEngine* engine;
        const TWork& On(QDate day) const;
    };
    using TObject = std::pair<TERPRelatedType, QString>;
    TCalendar CalendarOf(const TERPWorkCentre& centre) const;
    static bool IsWorkingDay(const TCalendar& calendar, QDate day);

    std::map<TObject, TWorkList> plansOf;
    TOptions options;
};
