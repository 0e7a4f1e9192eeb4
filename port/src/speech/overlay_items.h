// Speaks what has the focus in the overlay. The library tells of its items through hooks; these calls add the rest.
#pragma once

#include "platform/types.h"

i32 UiA11y_Frame(i32 on, i32 speaksBack); // before the library's frame begins
void UiA11y_End();                        // after its windows are built

void UiA11y_Radio(i32 isSelected);  // right after the item
void UiA11y_Row(const char *title); // what the item belongs to, where its label alone doesn't tell
void UiA11y_Field(const char *label, const char *value);
void UiA11y_QueueNext(); // the next item waits for what is being said
