/*
 * Keeps small choices: the remembered login of each role, the view of the product list, the hidden
 * quick start and the theme. Every getter has a fallback, so a key that was never written still
 * gives a usable answer.
 */
import { wholeValue } from "../../../shared/events/writes";
import type { Role } from "../../../shared/records/account";
import { resolveTheme, type ThemeKey } from "../look/themes";
import { removeItemAsync, setItemAsync, setManyItemsAsync } from "../store/storeClient";
import { flag, text } from "./values";

export interface RememberedLogin {
  remember: boolean;
  username: string;
}

export function getRememberedLogin(role?: Role): RememberedLogin {
  if (!role) return { remember: false, username: "" };
  return { remember: flag(`pos_remember_me_${role}`, false), username: text(`pos_remembered_username_${role}`) };
}

export async function saveRememberedLogin(remember: boolean, username: string, role?: Role): Promise<void> {
  // The keys carry the role's name, so without a role there is nothing to save.
  if (!role) return;
  if (remember) {
    return setManyItemsAsync({
      ...wholeValue(`pos_remember_me_${role}`, true),
      ...wholeValue(`pos_remembered_username_${role}`, username),
    });
  }
  // Forgetting takes away the name as well as the mark, so no username stays behind for this role.
  await removeItemAsync(`pos_remember_me_${role}`);
  await removeItemAsync(`pos_remembered_username_${role}`);
}

export type ProductListView = "product" | "variant";

export function getProductListView(): ProductListView {
  // Anything but "variant", a missing value included, means the product view.
  return text("pos_products_view") === "variant" ? "variant" : "product";
}

export function saveProductListView(view: ProductListView): Promise<void> {
  return setItemAsync("pos_products_view", view);
}

export function isQuickStartHidden(): boolean {
  return text("pos_quickstart_hidden") !== "";
}

export function hideQuickStart(): Promise<void> {
  return setItemAsync("pos_quickstart_hidden", "1");
}

/** The theme of this PC. One that has only ever stored that it is dark gets a dark theme. */
export function getSavedTheme(): ThemeKey {
  return resolveTheme(text("pos_theme", flag("pos_dark", false) ? "indigo" : "blue"));
}
