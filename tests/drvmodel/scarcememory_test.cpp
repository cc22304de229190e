// A data model in a program that runs out of memory: the host hears of it and lives on, and nothing is lost.
#include <cstdlib>
#include <new>

#include "datamodel/namedpaper/namedpaperservices.h"
#include "datamodel/namedpaper/paperfeatures.h"
#include "datamodel/specialpages/specialpagesservices.h"
#include "drvmodel/support/datamodel.h"
#include "drvmodel/support/paperfile.h"
#include "drvmodel/support/settingstree.h"

#ifndef DRV_SANITIZED  // which has operators of its own

namespace {

constexpr long kEnough = -1;
// Kept per thread, so a limit set by the test does not starve other threads. Constant
// initialization matters because operator new can run before dynamic initialization.
constinit thread_local long left = kEnough;  // how often this thread gets memory

}  // namespace

void* operator new(std::size_t size) {
    // With 2 left, two requests succeed and the third throws. The decrement has then made the
    // counter -1, which equals kEnough and would lift the limit, so it is put back to 0 and later
    // requests fail too.
    if (left != kEnough && left-- == 0) {
        left = 0;
        throw std::bad_alloc();
    }
    if (void* const memory = std::malloc(size)) return memory;
    throw std::bad_alloc();
}
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, std::size_t) noexcept { std::free(memory); }

namespace drv {

TEST(ScarceMemory, CostsNoPapers) {
    WritePaperFile(GetUserPaperFile(), MakePaperDocument(PaperOwner::kUser, {{"Ash", {}}, {"Bond", {}}}));
    auto const statePrinter = [](SourceDataIntegratorInterfaces& integrator) {
        Capabilities(integrator)
            .Add(paper::kMedia)
            .Add(paper::kNameInJob)
            .Add(paper::kListOfName, {paper::kPrinterList, paper::kUserList})
            .Add(kMediaCollection);
    };
    bool isEnough = false;
    // A fresh model each round gets five more allocations than the last, which moves the point of
    // failure through the call until it completes.
    for (long memory = 0; !isEnough; memory += 5) {
        std::optional<DataModel> model(std::in_place, statePrinter);
        // The setup runs with full memory, so that only the call below meets the limit.
        model->manager.GetSpecialPagesServices();
        model->manager.GetCurrentSettingsRef().SetOptionValue(Path(paper::kActiveList), paper::kUserList);
        model->manager.NotifyObservers();
        NamedPaperServices& papers = model->manager.GetNamedPaperServices();
        left = memory;
        try {
            papers.GetNamedPaperItemList();
            isEnough = true;
        } catch (std::bad_alloc const&) {
        }
        // Lifted before the checks, which allocate themselves. The repeated call must then find
        // both papers, whatever the failed one left behind.
        left = kEnough;
        EXPECT_EQ(papers.GetNamedPaperItemList().GetSize(), 2u) << memory;
        ValueId const ash = ValueId::GetValueIdForStringValue(paper::kNameInJob, "Ash");
        EXPECT_TRUE(papers.FindUserDefinedPaper(ash)) << memory;
        FeatureIdWithContext const list = paper::GetList(true);
        std::vector<std::unique_ptr<SettingIdWithContext>> paths(1000);
        left = 0;
        try {  // to take what is kept for paths, too
            for (auto& path : paths) path = list.Clone();
        } catch (std::bad_alloc const&) {
        }
        // An empty last slot proves that the loop ran out before it had 1000 clones.
        EXPECT_FALSE(paths.back());
        // The model is destroyed while operator new still fails, so its teardown has to manage
        // without new memory.
        model.reset();
        left = kEnough;
    }
}

}  // namespace drv

#endif
