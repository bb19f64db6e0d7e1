import { askPanel, type Place } from "../program/askProgram";

/** The username of the shop's owner, by this PC's shop server. */
export async function ownerOf(context: Place): Promise<string | undefined> {
  const { users = [] } = await askPanel(context, "users", { op: "usersList" });
  return users.find(({ isAdmin }) => isAdmin)?.username;
}
