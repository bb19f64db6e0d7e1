import { ShopServerPanels } from "../server";
import { AppUpdate } from "./AppUpdate";

/** This PC's place in a shop of several, and the version that it runs. */
export function SystemSettings() {
  return (
    <div className="grid grid-cols-[minmax(0,1fr)] gap-2.5 text-pretty">
      <ShopServerPanels />
      <AppUpdate />
    </div>
  );
}
