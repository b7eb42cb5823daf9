#pragma once

namespace Nexel::Core {

/// The listeners of an event: commands in the order of their registration, none of them owned.
/// Listeners may add and remove listeners and run the list again while it runs, and may even delete it.
/// Not locked. A copy starts without listeners, and assigning keeps the listeners that are there.
template <class Command>
class TListenerList {
public:
    /// What a run that was started by a listener means for the runs that it interrupts.
    enum class ENested { EndsOuterRuns, LeavesOuterRuns };

    TListenerList() = default;
    TListenerList(const TListenerList&) {}
    TListenerList& operator=(const TListenerList&) { return *this; }

    ~TListenerList() {
        for (SRun* run = m_runs; run; run = run->outer) {
            run->current = nullptr;
            run->next = nullptr;
            run->abandoned = true;
        }
        while (m_first) {
            SEntry* next = m_first->next;
            delete m_first;
            m_first = next;
        }
    }

    bool IsEmpty() const { return !m_first; }

    void Add(Command* command) {
        if (!command)
            return;
        SEntry* entry = new SEntry{command, m_last, nullptr, false};
        (m_last ? m_last->next : m_first) = entry;
        m_last = entry;
    }

    void RemoveFirst(const Command* command) {
        for (SEntry* entry = m_first; entry; entry = entry->next)
            if (entry->command == command)
                return Remove(entry);
    }

    void RemoveAll(const Command* command) {
        for (SEntry* entry = m_first; entry;) {
            SEntry* next = entry->next;
            if (entry->command == command)
                Remove(entry);
            entry = next;
        }
    }

    /// Calls `execute` with each command in order, except those that are running already.
    template <class Execute>
    void Run(ENested nested, Execute&& execute) {
        SRun run{m_runs, m_first, nullptr, false};
        m_runs = &run;
        while (run.next) {
            SEntry* entry = run.next;
            run.next = entry->next;
            if (entry->running)
                continue;
            run.current = entry;
            entry->running = true;
            execute(*entry->command);
            if (run.abandoned)
                return;
            if (run.current)
                run.current->running = false;
        }
        m_runs = run.outer;
        if (nested == ENested::EndsOuterRuns)
            for (SRun* outer = run.outer; outer; outer = outer->outer)
                outer->next = nullptr;
    }

private:
    struct SEntry {
        Command* command;
        SEntry* previous;
        SEntry* next;
        bool running;
    };

    /// Lives on the stack of Run. Removing an entry mends every run that still points to it.
    struct SRun {
        SRun* outer;
        SEntry* next;
        SEntry* current;
        bool abandoned;
    };

    void Remove(SEntry* entry) {
        for (SRun* run = m_runs; run; run = run->outer) {
            if (run->current == entry)
                run->current = nullptr;
            if (run->next == entry)
                run->next = entry->next;
        }
        (entry->previous ? entry->previous->next : m_first) = entry->next;
        (entry->next ? entry->next->previous : m_last) = entry->previous;
        delete entry;
    }

    SEntry* m_first = nullptr;
    SEntry* m_last = nullptr;
    SRun* m_runs = nullptr;
};

}
