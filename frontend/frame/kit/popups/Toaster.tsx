import type { ComponentProps } from "react";
import { Toaster as ToastHost } from "sonner";
import { useAuth } from "../../../core/auth";

/** Where the notices appear. There is one, beside the routed screens. */
export function Toaster(place: ComponentProps<typeof ToastHost>) {
  return <ToastHost {...place} theme={useAuth().darkMode ? "dark" : "light"} className="toasts" />;
}
