import type { HostContext } from "../context";
import { askPanel } from "../shopServer/program/askProgram";
import { noteSent, sharedSettings } from "../shopServer/sharedSettings";

/** What the shop server of each PC was told last. */
const told = new WeakMap<HostContext["database"], string>();

/** Tells the shop server the shop's name, logo and the like, for every counter. */
export async function sendSettings(context: HostContext): Promise<void> {
  const values = sharedSettings(context);
  noteSent(context.database, values);
  await askPanel(context, "server", { op: "share", values });
  told.set(context.database, JSON.stringify(values));
}

export async function sendChangedSettings(context: HostContext): Promise<void> {
  if (told.get(context.database) !== JSON.stringify(sharedSettings(context))) await sendSettings(context);
}
