import { createContext, useContext } from "react";

/** Whether an address shows something to this person; supplied by the house. */
export const PageAccess = createContext<(path: string) => boolean>(() => false);

/** For a button that leads elsewhere: it is left out where it would lead to nothing. */
export const useCanOpen = () => useContext(PageAccess);
