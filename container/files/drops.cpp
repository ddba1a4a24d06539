// Files dropped on a box arrive as its message "read".

#include "container/box/tavoObj.h"

#include <max/files.h>

long tavoObj_acceptsDrag(TavoObj* x, t_object* drag, t_object*)
{
    if (!jdrag_matchdragrole(drag, gensym("file"), 0)) return 0;
    jdrag_box_add(drag, &x->object, gensym("read"), 0, nullptr);
    return 1;
}
