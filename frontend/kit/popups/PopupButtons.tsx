import type { ReactNode } from "react";

/** The buttons of a popup, at its right end, the main one last. */
export function PopupButtons({ children }: { children: ReactNode }) {
  return <footer className="popup-buttons">{children}</footer>;
}
