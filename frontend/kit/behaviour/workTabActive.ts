import { createContext, useContext } from "react";

/** False inside a hidden work tab; supplied by the work tabs. */
export const WorkTabActivity = createContext(true);

/** Whether the screen is on show. Key handlers and popups stand still while it isn't. */
export function useWorkTabActive(): boolean {
  return useContext(WorkTabActivity);
}
