/*
 * Answers the account operations of the server PC by passing them to the shop server's panel once
 * administrator rights are checked. Reads go straight through. A change is framed by two readings
 * of the accounts, and the difference between them goes into this PC's own activity log.
 */
import type { OperationRequest } from "../../shared/bridge/operations";
import type { UsersOperations } from "../../shared/bridge/serverOperations";
import { USERS_KEY } from "../../shared/people/accounts";
import { requireAdministrator } from "../access/rights";
import type { OperationWork } from "../answerOperations";
import type { HostContext } from "../context";
import { valueActivities } from "../database/activity/activityRules";
import { askPanel } from "../shopServer/program/askProgram";

type Request = OperationRequest<UsersOperations>;

/**
 * Promise<never> fits any answer type, so this one function can serve operations whose answers
 * differ.
 */
const forward = (context: HostContext, request: Request): Promise<never> => {
  requireAdministrator(context);
  return askPanel(context, "users", request) as Promise<never>;
};

/** Changes an account of the shared shop. The log tells of it as on a single PC. */
async function change(context: HostContext, request: Request): Promise<never> {
  // Read before the request is sent: later the old values are gone, and a failure here stops the
  // change before it is made.
  const before = await accounts(context);
  const answer = await forward(context, request);
  try {
    // accounts() picks no password, so a new one would show no difference between the two
    // readings. The added signIn field makes one.
    const after = (await accounts(context)).map((account) =>
      "userId" in request && account.id === request.userId && "password" in request && request.password !== null
        ? { ...account, signIn: "New temporary password" }
        : account,
    );
    for (const { action, entity, entityId, oldValue, newValue } of valueActivities(USERS_KEY, before, after)) {
      context.database.audit(action, entity, entityId, oldValue, newValue);
    }
  } catch (error) {
    // It is changed all the same.
    context.log.error("A changed account could not be logged.", error);
  }
  return answer;
}

async function accounts(context: HostContext) {
  requireAdministrator(context);
  const { users = [] } = await askPanel(context, "users", { op: "usersList" });
  return users.map(({ id, username, enabled, counterId }) => ({ id, name: username, enabled, counter: counterId }));
}

/** The accounts of the shared shop, on the server PC's panel. */
export const usersWork: OperationWork<UsersOperations> = {
  usersList: forward,
  usersCounters: forward,
  userCreate: change,
  userUpdate: change,
  userArchive: change,
};
