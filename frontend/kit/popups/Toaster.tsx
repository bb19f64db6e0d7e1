import type { ComponentProps, CSSProperties } from "react";
import { Toaster as ToastHost } from "sonner";
import { useAuth } from "../../core/auth";

/** In the title bar, beside its buttons: a notice covers nothing that a page has to press. */
const PLACE = { top: "0.25rem", right: "8rem" };
const SIZE = { "--width": "30rem" } as CSSProperties;

/**
 * Where the notices appear, the newest one over the others. There is one, beside the routed screens. A press on a notice
 * never takes the focus: whoever types goes on where he was.
 */
export function Toaster(place: ComponentProps<typeof ToastHost>) {
  const theme = useAuth().darkMode ? "dark" : "light";
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only keeps the focus where it is
    <div onMouseDown={(event) => event.preventDefault()}>
      <ToastHost {...place} style={SIZE} offset={PLACE} visibleToasts={1} theme={theme} className="toasts" />
    </div>
  );
}
