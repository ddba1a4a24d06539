// Answers that come after their message has returned.

#include "container/messages/reply.h"
#include "tests/container/runningData.h"

namespace {

using Replies = RunningData;

void note(void* owner, const TavoReply& reply)
{
    *static_cast<int*>(owner) = reply.status;
}

}

TEST_F(Replies, anAnswerComesOnceAndLater)
{
    int status = 0;
    TavoReplyList pending;
    TavoReply* reply = tavoReply_new(&status, pending, note, gensym("read"));
    reply->status = -3;
    tavoReply_post(reply);
    EXPECT_EQ(status, 0);
    host::settle();
    EXPECT_EQ(status, -3);
    EXPECT_TRUE(pending.empty());
}

TEST_F(Replies, nobodyIsCalledWhoHasGone)
{
    int status = 0;
    TavoReplyList pending;
    TavoReply* reply = tavoReply_new(&status, pending, note, gensym("read"));
    reply->status = -3;
    tavoReply_post(reply);
    tavoReply_freeList(pending);
    host::settle();
    EXPECT_EQ(status, 0);
}

TEST_F(Replies, whoAskedMayGoBeforeTheOperationIsOver)
{
    int status = 0;
    TavoReplyList pending;
    {
        const TavoReplyScope scope(&status, pending, note, gensym("read"));
        tavoReply_freeList(pending);
        scope.reply->status = -3;
        tavoReply_post(scope.reply);
    }
    host::settle();
    EXPECT_EQ(status, 0);
}
