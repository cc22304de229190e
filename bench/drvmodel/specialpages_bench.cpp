// A job with many exception pages and inserts, on a live data model: one edit, with the constraints and
// observers that answer to it, and the summary of all pages.
//
// Every exception and every insert has a paper of its own, and 30 settings with constraints between them.
#include <benchmark/benchmark.h>

#include <numeric>

#include "datamodel/specialpages/specialpagesservices.h"
#include "livemodel.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kExceptions = FeatureNamed("page-overrides");
constexpr tagFeatureEnum kInserts = FeatureNamed("insert-sheet");
constexpr tagFeatureEnum kMediaWeight = FeatureNamed("media-weight-metric");
constexpr std::size_t kNoLimit = 10000;

// Holds the model and does the edits that the benchmarks time. Each edit takes two steps: Prepare
// sets up the draft of the list and changes settings in it, then a call to the services adds the
// draft as a new item or applies it to the selected ones. The second step without the first would
// work with whatever draft was there before.
class JobWithPages {
public:
    static constexpr int kOptions = 30;

    explicit JobWithPages(std::int64_t pages)
        : model_(150, {{kExceptions, kInserts}, kOptions}, DataModel::kWithHandlers) {
        // For 3 pages this puts exceptions on pages 2, 4 and 6, and an insert at each of the same
        // pages. The odd pages between them stay free. With 0 nothing is added, which
        // EditAllInserts relies on.
        for (std::uint32_t page = 1; page <= pages; ++page) {
            // The running number serves as the weight of the paper, which is what makes each paper
            // differ. It starts at 1, because Prepare takes 0 as "leave the paper alone".
            Prepare(services.GetExceptions(), {}, static_cast<int>(page));
            services.AddExceptions({{2 * page, 2 * page}}, kNoLimit);
            Prepare(services.GetInserts(), {}, static_cast<int>(page));
            services.AddInserts({2 * page}, kNoLimit);
        }
    }

    // One of the exceptions, or of the inserts, gets another value for one setting.
    void EditOne(SpecialPageItemList& list) {
        SelectedSpecialPageItems const selected = SelectOne(list);
        // The item keeps its place: its page is read before the edit and handed back with it.
        std::uint32_t const page = selected.GetFirstSelectedItem().GetStartingPage();
        Prepare(list, selected);
        // The list is recognised by its address, so callers must pass the very object that the
        // services return. Any other list would be handled as inserts.
        if (&list == &services.GetExceptions())
            services.EditAndCreateExceptions(selected, {{page, page}}, kNoLimit);
        else
            services.EditAndCreateInserts(selected, {page}, kNoLimit);
    }

    void EditAllInserts() {
        SpecialPagesSummaryItemList summary;
        // A summary of the inserts alone, so that selecting all its rows selects no exception. One
        // edit then covers them all.
        summary.PopulateFromSpecialPages({&services.GetInserts()});
        SelectedSpecialPageItems selected;
        while (summary.HasMoreItems()) selected.AddSelectedItem(summary.GetNextItem());
        Prepare(services.GetInserts(), selected);
        services.EditAndCreateInserts(selected, {}, kNoLimit);
    }

    // Two edits.
    void DeleteAndAddOneException() {
        SelectedSpecialPageItems const selected = SelectOne(services.GetExceptions());
        SpecialPageSummaryItem const& row = selected.GetFirstSelectedItem();
        // Copied before the item is deleted, because the new exception goes to the same page.
        std::uint32_t const page = row.GetStartingPage();
        services.DeleteItems(selected);
        // Halving the page gives back the number that the constructor used: page 8 was made with
        // 4, and gets weight 4 again. So the job has as many exceptions and papers after each
        // round as before it.
        Prepare(services.GetExceptions(), {}, static_cast<int>(page / 2));
        services.AddExceptions({{page, page}}, kNoLimit);
    }

private:
    SelectedSpecialPageItems SelectOne(SpecialPageItemList const& list) {
        SpecialPagesSummaryItemList summary;
        summary.PopulateFromSpecialPages({&list});
        // The summary is read from front to back, so a row is reached by skipping those before it.
        // The number picked must be below the size, or no row would be left for the selection. The
        // list must not be empty.
        for (int skipped = model_.Pick(static_cast<int>(summary.GetSize())); skipped > 0; --skipped)
            summary.GetNextItem();
        SelectedSpecialPageItems selected;
        selected.AddSelectedItem(summary.GetNextItem());
        return selected;
    }
    // An empty selection prepares a new item, any other the edit of existing ones. The draft must
    // be initialised before the settings are written, as they go to paths below it.
    void Prepare(SpecialPageItemList const& list, SelectedSpecialPageItems const& selected, int weight = 0) {
        if (&list == &services.GetExceptions())
            services.InitializeTempExceptionCollectionForAddOrEdit(selected);
        else
            services.InitializeTempInsertCollectionForAddOrEdit(selected);
        Settings& settings = model_.GetManager().GetCurrentSettingsRef();
        FeatureIdWithContext const& draft = list.GetDraftPath();
        // The value is picked for this same option, so the index is kept for both calls.
        int const option = model_.Pick(kOptions);
        settings.SetOptionValue(FeatureIdWithContext(draft, model_.GetOption(option)),
                                model_.GetValue(option, model_.Pick(LiveModel::kValues)));
        if (weight > 0)
            settings.SetIntegerValue(FeatureIdWithContext({draft, kMediaCollection}, kMediaWeight), weight);
    }

    // Must stay above services, which is bound to an object inside this model when the members are
    // initialised.
    LiveModel model_;

public:
    SpecialPagesServices& services = model_.GetManager().GetSpecialPagesServices();
};

void EditOneException(benchmark::State& state) {
    // The argument counts each kind: 100 means 100 exceptions and 100 inserts, though only
    // exceptions are edited here.
    JobWithPages job(state.range(0));
    for (auto _ : state) job.EditOne(job.services.GetExceptions());
}
BENCHMARK(EditOneException)->ArgName("pages")->Arg(10)->Arg(100);

void DeleteAndAddOneException(benchmark::State& state) {
    JobWithPages job(state.range(0));
    for (auto _ : state) job.DeleteAndAddOneException();
}
BENCHMARK(DeleteAndAddOneException)->ArgName("pages")->Arg(10)->Arg(100);

void EditOneInsert(benchmark::State& state) {
    JobWithPages job(state.range(0));
    for (auto _ : state) job.EditOne(job.services.GetInserts());
}
BENCHMARK(EditOneInsert)->ArgName("pages")->Arg(10)->Arg(100);

// All of one kind.
void EditAllInserts(benchmark::State& state) {
    // Starts without pages, because the constructor would give each insert another paper. Here one
    // call adds them all, for pages 0 to 199 when the argument is 200.
    JobWithPages job(0);
    std::vector<std::uint32_t> pages(static_cast<std::size_t>(state.range(0)));
    std::iota(pages.begin(), pages.end(), 0);
    job.services.AddInserts(pages, kNoLimit);
    for (auto _ : state) job.EditAllInserts();
}
BENCHMARK(EditAllInserts)->ArgName("pages")->Arg(200)->Arg(2000);

void SummariseSpecialPages(benchmark::State& state) {
    JobWithPages job(100);
    for (auto _ : state) {
        SpecialPagesSummaryItemList summary;
        summary.PopulateFromSpecialPages(
            {&job.services.GetCovers(), &job.services.GetExceptions(), &job.services.GetInserts()});
        benchmark::DoNotOptimize(summary.GetSize());
    }
}
BENCHMARK(SummariseSpecialPages);

}  // namespace

}  // namespace drv
