#pragma once

namespace orvista {

struct View;

// Links the views with the settings that they show. They appear with the first resolveViews.
void StartViews();
void StopViews();

// From its first drawing on, a view that blinks or is drawn periodically is managed.
void ManageRepeatedView(View& view);

}  // namespace orvista
