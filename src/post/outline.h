// A dark line where one battle object ends before another or before the background.
#pragma once

void ObjOutline_Init();
void ObjOutline_Term();
void ObjOutline_Draw();
