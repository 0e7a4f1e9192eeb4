// What a room's links take from the other end, who may be anybody.
#include "peer/tag/links.h"

#include "tests/platform/threads.h"

#include <gtest/gtest.h>

namespace {

constexpr u32 kSelf = 2, kOther = 1;
constexpr TagLinkMark kMark = {0x1234, {5, 6}};
const LinkChannelKind kInputs = {"inputs", false, false};

class Links : public testing::Test {
protected:
    // The links under test wait for an offer, and the other end makes it. Neither reaches the
    // other by itself: next() and hearOther() carry the descriptions and candidates between them.
    Links()
    {
        setenv("KLX_LINK_ADDRESS", "127.0.0.1", 1);
        links.setMark(kMark, kSelf);
        links.open(kOther, {.makesOffer = false});
        other = std::make_unique<PeerLink>(LinkSetup{.makesOffer = true}, [this](LinkEvent event) {
            const std::lock_guard guard(lock);
            said.push_back(std::move(event));
        });
    }
    // The callback of the other end uses lock and said, so it must be gone before they are.
    ~Links() override { other = nullptr; }

    // The next news but signals, which go to the other end.
    std::optional<TagLinkNews> next()
    {
        std::optional<TagLinkNews> news;
        // Connecting takes several rounds in both directions, so each try first passes on what the
        // other end has said and then empties the signals from the links. News of another kind
        // ends the loop and is returned.
        comesTrue([&] {
            hearOther();
            while ((news = links.next()) && news->kind == TagLinkNews::kSignal) {
                if (news->signal.kind == "answer")
                    other->describe(news->signal.text);
                else if (other)
                    other->addCandidate(news->signal.text);
            }
            return news.has_value();
        });
        return news;
    }

    void hearOther()
    {
        const std::lock_guard guard(lock);
        // The exchange leaves said empty, so each event is passed on once. A description goes
        // under its own name as the kind, while a candidate is always "candidate" and carries its
        // name as the third value.
        for (const LinkEvent &event : std::exchange(said, {})) {
            if (event.kind == LinkEvent::kDescription)
                links.signal(kOther, {event.name, event.bytes});
            else if (event.kind == LinkEvent::kCandidate)
                links.signal(kOther, {"candidate", event.bytes, event.name});
        }
    }

    TagWake wake;
    TagLinks links{{{"Inputs", kInputs}}, wake};
    std::mutex lock; // guards what the other end has said
    std::vector<LinkEvent> said;
    std::unique_ptr<PeerLink> other;
};

TEST_F(Links, TakeOneChannelOfEachKindAndFramesOfTheirRoom)
{
    // Each of these two differs from kInputs in one thing, the label or the last flag, and must
    // not be taken.
    const i32 wrong = other->openChannel("Inputs", {"inputs2", false, false});
    const i32 reliable = other->openChannel("Inputs", {"inputs", false, true});
    // The first argument doesn't decide: "Any" with the right kind is taken. The second channel of
    // that kind comes too late.
    const i32 right = other->openChannel("Any", kInputs), second = other->openChannel("Inputs", kInputs);
    const std::optional<TagLinkNews> opened = next();
    ASSERT_TRUE(opened);
    EXPECT_EQ(opened->kind, TagLinkNews::kOpen);
    // The links may report the channel before the other end knows that it is open, and frames can
    // be sent only from then on.
    ASSERT_TRUE(comesTrue([&] { return other->isOpen(right); }));

    TagLinkFrame frame = {.mark = kMark, .sender = kOther, .record = Ttw_Request(kTagInput, 7)};
    // Changes a copy, so each frame has a single fault and the next one starts from the good frame
    // again.
    const auto send = [&](auto change) {
        TagLinkFrame changed = frame;
        change(changed);
        other->send(right, TagLink_Bytes(changed));
    };
    // One byte too few, then one too many.
    other->send(right, TagLink_Bytes(frame).substr(1));
    other->send(right, std::string(TagLink_Bytes(frame)) + "x");
    send([](TagLinkFrame &sent) { sent.mark.generation[1]++; });
    send([](TagLinkFrame &sent) { sent.sender = 3; });
    send([](TagLinkFrame &sent) { sent.record.magic++; });
    // The only good frame goes last. If one of the frames before it were accepted, the next record
    // would come without the 42.
    send([](TagLinkFrame &sent) { sent.record.a = 42; });
    const std::optional<TagLinkNews> record = next();
    ASSERT_TRUE(record);
    EXPECT_EQ(record->kind, TagLinkNews::kRecord);
    EXPECT_EQ(record->record.a, 42);
    EXPECT_FALSE(other->isOpen(wrong) || other->isOpen(reliable) || other->isOpen(second));

    other = nullptr;
    // Losing the other end is news as well, and the links must have forgotten the member by then.
    const std::optional<TagLinkNews> end = next();
    ASSERT_TRUE(end);
    EXPECT_EQ(end->kind, TagLinkNews::kEnded);
    EXPECT_FALSE(links.has(kOther));
}

} // namespace
