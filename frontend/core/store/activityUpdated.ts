/** Raised on the window when entries of the activity log were read. */
export const ACTIVITY_UPDATED_EVENT = "pos-activity-updated";
