import { SHOP_SERVER_CHANGED } from "../../../shared/bridge/counterChannel";
import { dataOf, shopChannel } from "./shopChannel";
import { usePanel } from "./usePanel";

/** Tells the other panels of the server PC that something has changed. */
export function announceServerChange(): void {
  window.dispatchEvent(new CustomEvent(SHOP_SERVER_CHANGED));
}

/** The username of the shop server's administrator; null while it has none, nothing until that is known. */
export function useOwner(): string | null | undefined {
  const panel = usePanel({
    // Before the first settings are saved, the server has no database that could be asked.
    read: () =>
      dataOf(shopChannel().server({ op: "owner" })).then(
        ({ username = null }) => ({ username }),
        () => ({ username: null }),
      ),
    unavailable: "",
    unfinished: "",
    hears: [SHOP_SERVER_CHANGED],
  });
  return panel.state?.username;
}
