// A capacity plan from its options to the schedule that it levels.
#pragma once
#include "module/mrp/engine/capacity/input.h"
#include <functional>

class TCapacityPlanning {
public:
    explicit TCapacityPlanning(TCapacityOptions pOptions) : options(std::move(pOptions)) {}

    // Reads machines, their time, requirements, recipes and routings, with a fixed number of statements for each level
    // of recipes, and puts the work on the machines. What has no place stands in the errors of the model. Raises a
    // warning when the plan has no period, or nobody works in it. "Devam" is asked again and again: it throws to
    // cancel.
    void Calculate(const std::function<void()>& Devam = [] {});
    const TCapacityModel& Model() const { return model; }
    const TCapacityOptions& Options() const { return options; }
    bool AllSelectedRequirementsProcessed() const { return allProcessed; }

    // Of a plan that was made from the schedule: its lines, and those that lie in other periods now.
    const std::vector<TMpsRecord>& Lines() const { return input.Lines(); }
    const std::vector<TMpsRecord>& Moved() const { return moved; }
    // Puts these into the schedule. False: nothing has moved.
    bool SaveMpsTraRec() const { return input.SaveMpsTraRec(moved); }

private:
    void Read(class TCapacityReceteGetirEngine& recipes);

    TCapacityOptions options;
    TCapacityModel model;
    TCapacityInputEngine input;
    std::vector<TMpsRecord> moved;
    bool allProcessed = false;
};
