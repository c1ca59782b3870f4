/*
 * Tests components by means of TGuest, which records what reaches it: names and ownership, events,
 * published properties, and the string list. Much of it is about lifetime: objects are freed by
 * their owner, by their own handlers or before an event that points to them is called, and
 * references and events must then be empty. The four groups share no objects, and the class
 * registered in one of them is removed again there. The exit code is the number of failed checks.
 */
#include "platform/base/component.h"
#include "platform/base/check.h"
#include "platform/base/property_table.h"

enum TMeal { Soup, Fish };
class TGuest : public TComponent {
public:
    using TComponent::TComponent;
    const TPropTable& PropTable() const override;
    // Runs while the object is being freed, which lets a handler interfere at that moment. With no
    // handler set the call does nothing.
    void BeforeDestruction() override { OnGoing(this); }
    void FreeOwner(TComponent* sender) { sender->Owner()->Free(); }
    TNotifyEvent OnGoing;
    void Greet(TComponent* sender) { greeted = sender; }
    // Frees the sender while its own event is still being called.
    void Leave(TComponent* sender) { sender->Free(); }
    void Count(TComponent*, int by) { seats += by; }
    // The pointers are kept only to be compared, as the objects behind them are going away.
    void Notification(TComponent* removed) override { gone.push_back(removed); }
    TComponent* greeted = nullptr;
    std::vector<TComponent*> gone;
    int seats = 1;
    double weight = 0;
    bool here = false;
    QString Note;
    QDateTime Date;
    TMeal Meal = Soup;
    TSetOf<TMeal> Meals;
    TNotifyEvent OnCall;
    TEvent<TComponent*, int> OnCount;
    TRef<TComponent> Friend;
};
// Members whose published name differs from their own, such as seats, need PROP instead of FIELD.
// Friend has no setter, and Tag comes from the table of TComponent.
PUBLISH(TGuest, TComponent, FIELD(TGuest, Note), FIELD(TGuest, Date), FIELD(TGuest, Meal), FIELD(TGuest, Meals),
    FIELD(TGuest, OnCall), FIELD(TGuest, OnCount), PROP(TGuest, "Seats", c.seats, c.seats = v.toInt()),
    PROP(TGuest, "Weight", c.weight, c.weight = v.toDouble()), PROP(TGuest, "Here", c.here, c.here = v.toBool()),
    READ_PROP(TGuest, "Friend", static_cast<TComponent*>(c.Friend)))

static void NamesAndOwners()
{
    auto* hall = new TGuest(nullptr, "Hall");
    auto* table = new TGuest(hall, "Table1");
    auto* chair = new TGuest(table, "Chair");
    TComponent* member = new TGuest(hall, "Lamp");
    // Gives the component the address of this variable, which is set to null when the component is
    // freed.
    member->Member = &member;
    // Names are found without regard to case, but only among the direct children; a deeper one
    // needs its path, as in "table1.chair".
    CHECK(hall->FindComponent("TABLE1") == table && hall->FindComponent("table1.chair") == chair
        && !hall->FindComponent("Chair") && !hall->FindComponent(""));
    CHECK_RAISES(std::invalid_argument, new TGuest(hall, "TABLE1"));
    CHECK(hall->ComponentCount() == 2);  // the refused one left nothing behind
    auto* second = new TGuest(hall, "Table1_1");
    CHECK_RAISES(std::invalid_argument, second->SetName("table1"));
    second->SetName("Table2");
    CHECK(hall->FindComponent("Table2") == second && !hall->FindComponent("Table1_1") && second->ComponentIndex() == 2);

    // Freeing the table frees the chair with it and so empties Friend. The hall is told only of
    // its own child, the table; second is told because it asked through FreeNotification.
    hall->Friend = chair;
    table->FreeNotification(second);
    const TComponent* old = table;
    table->Free();
    CHECK(!hall->Friend && hall->gone == std::vector<TComponent*>{const_cast<TComponent*>(old)}
        && second->gone == hall->gone);
    member->Free();
    CHECK(!member && second->ComponentIndex() == 0);
    // Class names, unlike component names, are compared with their case here.
    CHECK(hall->ClassName() == "TGuest" && hall->InheritsFrom("TComponent") && !hall->InheritsFrom("tcomponent"));
    // While second is going, FreeOwner frees the hall, which still owns second and After. Neither
    // may be freed twice, and hall may not be used afterwards.
    second->OnGoing = Method(hall, &TGuest::FreeOwner);
    new TGuest(hall, "After");
    TRef<TComponent> theHall(hall);
    second->Free();  // its last handler frees the owner
    CHECK(!theHall);
}

static void Events()
{
    auto* host = new TGuest(nullptr);
    auto* caller = new TGuest(nullptr);
    caller->OnCall = Method(host, &TGuest::Greet);
    const TNotifyEvent kept = caller->OnCall;  // taken away and put back
    caller->OnCall = {};
    caller->OnCall(caller);
    CHECK(!host->greeted && !caller->OnCall);
    caller->OnCall = kept;
    // The event is found by its published name in whatever case, and the component passes itself
    // as the sender.
    caller->InvokeEvent("oncall");
    CHECK(host->greeted == caller && caller->OnCall == kept);
    caller->SetProp("OnCall", QVariant::fromValue(Method(host, &TGuest::Leave)));
    // OnCall is a member of the object that its handler frees, so the call must not touch the
    // event after the handler returns.
    TRef<TGuest> watched(caller);
    caller->OnCall(caller);  // the handler frees the sender
    CHECK(!watched);

    caller = new TGuest(nullptr);
    caller->OnCall = Method(host, &TGuest::Greet);
    caller->OnCount = Method(host, &TGuest::Count);
    caller->InvokeEvent("OnCount");  // has other arguments: nothing is called
    CHECK(host->seats == 1);
    host->Free();
    auto* another = new TGuest(nullptr);  // may get the same memory and the same address place
    another->OnCall = Method(another, &TGuest::Greet);
    // The handler's object is gone, so the event counts as empty. It must not equal an event of
    // the new object, even if that one lies at the same address.
    CHECK(!caller->OnCall && !(caller->OnCall == another->OnCall));
    caller->OnCall(caller);
    CHECK(!another->greeted);
    // Invoke finds only methods that were published by name: Leave exists in the class but was
    // not, so the call gives false.
    another->Publish({static_cast<void (TComponent::*)(TComponent*)>(&TGuest::Greet), "Greet"});
    CHECK(another->Invoke("GREET", caller) && another->greeted == caller && !another->Invoke("Leave", caller));
    another->Free();
    caller->Free();
}

static void Properties()
{
    auto* guest = new TGuest(nullptr, "Ayşe");
    // Value is what is set and read what must come back: the text "12" becomes the number 12 in
    // Seats, and the number 5 becomes "5" in Note. Meals is 3 because Soup is bit 0 and Fish bit
    // 1, 1 + 2.
    const struct {
        const char* name;
        TPropKind kind;
        QVariant value, read;
    } cases[] = {{"seats", pkInteger, "12", 12}, {"WEIGHT", pkFloat, 2.5, 2.5}, {"Here", pkBoolean, true, true},
        {"Note", pkText, 5, "5"}, {"Meal", pkEnumeration, 1, 1}, {"Meals", pkSet, 3, 3},
        {"Date", pkDate, QDateTime(QDate(2024, 7, 5), QTime(0, 0)), QDateTime(QDate(2024, 7, 5), QTime(0, 0))},
        {"Tag", pkInteger, 7, 7}};
    for (const auto& c : cases) {
        const TPropInfo* info = guest->FindProp(c.name);
        CHECK(info && info->kind == c.kind);
        guest->SetProp(c.name, c.value);
        CHECK(guest->Prop(c.name) == c.read);
    }
    CHECK(guest->Meal == Fish && guest->Meals.contains(Soup) && guest->Meals.contains(Fish));
    guest->Friend = guest;
    CHECK(guest->FindProp("Friend")->kind == pkObject && guest->Prop("Friend").value<TComponent*>() == guest);
    CHECK_RAISES(std::invalid_argument, guest->SetProp("Friend", QVariant()));  // read-only
    // A text that is no number is refused before the field changes: seats stays 12 from the table
    // above.
    CHECK_RAISES(std::invalid_argument, guest->SetProp("Seats", "many"));
    CHECK(guest->seats == 12 && !guest->FindProp("Colour"));
    // Written out instead of CHECK_RAISES because the message itself is compared.
    try {
        guest->Prop("Colour");
        CHECK(false);
    } catch (const std::invalid_argument& error) {
        CHECK(QString(error.what()) == "Property Colour does not exist");
    }
    guest->Free();

    RegisterClass("TGuest", [](TComponent* owner) -> TComponent* { return new TGuest(owner); });
    CHECK(FindClass("tguest") && !FindClass("TVisitor"));
    UnRegisterClass("TGuest");
    CHECK(!FindClass("TGuest"));
}

static void Lines()
{
    int changes = 0;
    TStringList list;
    list.OnChange = [&] { changes++; };
    // Both kinds of line end count, an empty line is kept, and the last line end adds no further
    // line: four lines. Values() ignores case and the blanks around the equals sign.
    list.SetText("b=2\r\nA = 1 \n\nson\n");
    CHECK(list.Count() == 4 && list.Values("a") == "1" && list.Names(0) == "b" && list.IndexOf("SON") == 3
        && changes == 1);
    // Two edits between BeginUpdate and EndUpdate give one OnChange. The name c is new, so its
    // line is added at the end.
    list.BeginUpdate();
    list.Delete(2);
    list.SetValue("c", "3");
    list.EndUpdate();
    CHECK(changes == 2 && list.Text() == "b=2\nA = 1 \nson\nc=3");
    CHECK_RAISES(std::out_of_range, list[4]);
    CHECK_RAISES(std::out_of_range, list.Delete(-1));

    // Outside quotes a blank separates like a comma, a doubled quote stands for one, and a comma
    // at the end adds an empty line. An empty text has no lines, while a pair of quotes is one
    // empty line.
    const struct {
        const char* text;
        QStringList lines;
    } cases[] = {{R"(a,"b c","d""e",f g,)", {"a", "b c", "d\"e", "f", "g", ""}}, {"", {}}, {R"("")", {""}},
        {" x , y ", {"x", "y"}}};
    for (const auto& c : cases) {
        list.SetCommaText(c.text);
        CHECK(list.Lines() == c.lines);
        TStringList again;
        again.SetCommaText(list.CommaText());
        CHECK(again.Lines() == c.lines);
    }
    // With a delimiter of its own the blank no longer separates, and the two last semicolons give
    // two empty lines.
    list.SetDelimitedText("a b;c;;", ';');
    CHECK(list.Lines() == QStringList({"a b", "c", "", ""}));

    int one = 1, two = 2;
    TStringList sorted;
    sorted.Add("şeker", &one);
    sorted.Add("Irmak");
    sorted.SetSorted(true);
    // Add returns the place in the order: İnci comes after Irmak, since ı stands before i. Each
    // object moves along with its line.
    CHECK(sorted.Add("İnci", &two) == 1 && sorted.Lines() == QStringList({"Irmak", "İnci", "şeker"}));
    CHECK(sorted.Objects(1) == &two && sorted.IndexOfObject(&one) == 2);
}

int main()
{
    NamesAndOwners();
    Events();
    Properties();
    Lines();
    return failures;
}
