import type { HostContext } from "../../context";
import { askPanel } from "../program/askProgram";

/** The username of the shop's owner, by this PC's shop server; where that can't say, as this PC remembers her. */
export async function ownerOf(context: HostContext): Promise<string | undefined> {
  try {
    const { users = [] } = await askPanel(context, "users", { op: "usersList" });
    return users.find(({ isAdmin }) => isAdmin)?.username;
  } catch (error) {
    const known = context.database.queries.counterWork.owner();
    if (!known) throw error;
    return known.account.username;
  }
}
