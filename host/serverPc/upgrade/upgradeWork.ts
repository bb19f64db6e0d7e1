/*
 * Leads a single PC through its upgrade, with the stage kept in the upgrade state: preparing,
 * setup, transferring, verified, committing, pairing, complete. Each step first has stateIn check
 * the rights and the stage, then does its work and keeps the next stage. What can't be undone or
 * repeated blindly is noted before it begins, so after a crash the next call knows where to go on.
 * For the move that note is moveId, by which settleMove asks the shop server whether everything
 * arrived. Cancelling is possible until the switch begins.
 */
import { randomUUID } from "node:crypto";
import type { AccountTransfer, UpgradeOperations, UpgradeView } from "../../../shared/bridge/upgradeOperations";
import { roleOf, sameUsername } from "../../../shared/people/accounts";
import type { Role, UserAccount } from "../../../shared/records/account";
import { Refusal } from "../../../shared/refusal";
import { readSetting } from "../../../shared/settings/settingOf";
import { storedAccounts } from "../../access/accounts";
import { isSetUp, requireAdministrator, signedInUser } from "../../access/rights";
import type { OperationWork } from "../../answerOperations";
import type { HostContext } from "../../context";
import { counterOf } from "../../counter/counter";
import { actorOf } from "../../database/activity/activityRules";
import { becomeShop, isCounter } from "../../database/place";
import { writeStaged } from "../../database/writeStaged";
import { keepPcRole, pcRole } from "../../desktop/pcRole";
import { MAIN_COUNTER } from "../../shopServer/counters/shopCounters";
import { MOVED_LISTS } from "../../shopServer/moving/movedLists";
import type { Moved } from "../../shopServer/moving/moveShop";
import { ownerOf } from "../../shopServer/people/ownerOf";
import { askPanel, askProgram, stopProgram } from "../../shopServer/program/askProgram";
import { keepUpgradeState, type UpgradeState, upgradeState } from "../../shopServer/upgradeState";
import { removeUnfinished, safetyFolder, writeSafetyFiles } from "./safetyFiles";
import { accessValues, sharedAccess } from "./sharedAccess";

/**
 * The settings that an administrator sees as the shop's profile in the view.
 */
const PROFILE = ["biz_name", "biz_owner", "biz_phone", "biz_address", "biz_currency", "biz_type"] as const;

/** How a single PC becomes the shop server and its first counter, step by step; each survives a restart. */
export const upgradeWork: OperationWork<UpgradeOperations> = {
  status: (context) => viewOf(context),

  async begin(context) {
    // Preparing is accepted too, since a PC that died while writing the safety files is still at
    // that stage. The folder it left is removed only after a new one has been chosen, so closing
    // the dialog changes nothing.
    const { stage, unfinished } = stateIn(context, "idle", "cancelled", "preparing");
    const chosen = await context.desktop.dialogs.chooseFolder("Choose a folder for the safety backup");
    if (!chosen) throw new Refusal("Action cancelled.");
    removeUnfinished(unfinished);
    const folder = safetyFolder(context, chosen);
    // From here on nothing changes in the shop, or the backup would lack it.
    keepUpgradeState(context, { stage: "preparing", unfinished: folder });
    // A page that was opened anew can cancel it, or begin once more.
    const isGoingOn = () => upgradeState(context).unfinished === folder;
    try {
      await writeStaged(context);
      const backupPath = await writeSafetyFiles(context, folder);
      // The new state names no unfinished folder. Cancel deletes the folder named there, and from
      // now on that would be the finished backup.
      if (isGoingOn()) keepUpgradeState(context, { stage: "setup", backupPath });
      else removeUnfinished(folder);
    } catch (error) {
      // A failed first try goes back to where it came from, idle or cancelled. A repeated one
      // began at preparing and goes to cancelled, because its earlier folder is gone and a return
      // to preparing would keep the shop paused.
      if (isGoingOn()) keepUpgradeState(context, { stage: stage === "preparing" ? "cancelled" : stage });
      throw error;
    }
    return viewOf(context);
  },

  async preview(context) {
    const state = stateIn(context, "setup");
    const { file } = context.database;
    const asked = { file, lists: MOVED_LISTS, archived: {}, isThisPc: true };
    const preview = await askPanel(context, "moving", { op: "preview", ...asked });
    keepUpgradeState(context, { ...state, preview, owner: await ownerOf(context) });
    return viewOf(context);
  },

  permissions(context, { accounts }) {
    // Changes nothing: it shows what the chosen accounts would be allowed as cashiers. The
    // transfer works this out again from the accounts it is given.
    stateIn(context, "setup", "transferring");
    return { ...viewOf(context), ...sharedAccess(context, chosenStaff(context, accounts)) };
  },

  async transfer(context, { accounts }) {
    const state = stateIn(context, "setup", "transferring");
    // A move that was cut off is settled first. If it arrived, a second one would copy everything
    // twice; if not, the code below starts afresh with a new id.
    if (state.stage === "transferring" && (await settleMove(context, state)).stage === "verified")
      return viewOf(context);
    // Both checks come before the stage changes, so a removed account or a repeated username
    // doesn't leave the upgrade at transferring.
    const access = sharedAccess(context, chosenStaff(context, accounts));
    checkUsernames(accounts);
    const moving: UpgradeState = { ...state, stage: "transferring", moveId: randomUUID() };
    // Kept before the move is asked for. If the PC dies during it, this id is the only way to ask
    // later what arrived, or to take it back.
    keepUpgradeState(context, moving);
    const { database } = context;
    try {
      const moved = await askPanel(context, "moving", {
        op: "move",
        id: moving.moveId ?? "",
        by: actorOf(requireAdministrator(context)),
        counter: MAIN_COUNTER,
        lists: MOVED_LISTS,
        file: database.file,
        pictures: database.media.folder,
        values: accessValues(access),
        accounts,
      });
      keepVerified(context, moving, moved);
    } catch (error) {
      // An error doesn't tell whether the move was made, so the server is asked. If it can't be
      // asked either, the stage stays at transferring and the user is sent to reconcile, which is
      // commit at that stage.
      const settled = await settleMove(context, moving).catch(() => undefined);
      if (!settled) {
        const why = error instanceof Refusal ? ` ${error.message}` : "";
        throw new Refusal(`The transfer was interrupted.${why} Press “Reconcile transfer” to see what has arrived.`);
      }
      // Where the answer alone was lost, everything has arrived.
      if (settled.stage !== "verified") {
        throw error instanceof Refusal
          ? error
          : new Refusal("The transfer was interrupted. Nothing was moved; try again.");
      }
    }
    return viewOf(context);
  },

  async commit(context) {
    const state = stateIn(context, "transferring", "verified", "committing");
    // At committing the copy has been checked before, so a repeated call goes straight to the
    // switch.
    if (state.stage !== "committing") {
      // A cancellation that was cut off may have taken the copy back.
      const { stage } = await settleMove(context, state);
      // Here commit only reconciles: the view shows verified or setup, and the switch needs
      // another call.
      if (state.stage === "transferring") return viewOf(context);
      if (stage !== "verified") throw new Refusal("The copy is no longer in the shop database. Transfer it again.");
    }
    // Noted before the PC's role changes. If the PC dies between the next two lines, commit is
    // called again and does both once more, while cancel is refused from here on.
    keepUpgradeState(context, { ...state, stage: "committing" });
    keepPcRole(context, "server");
    becomeShop(context);
    keepUpgradeState(context, { ...state, stage: "pairing" });
    return viewOf(context);
  },

  async finish(context) {
    const state = stateIn(context, "pairing");
    const registration = counterOf(context).pairing.kept.registration;
    if (!isCounter(context) || !registration) {
      throw new Refusal("Pair this PC with its own server first: ask for approval, then press “Connect this PC”.");
    }
    // The session must come from an account of the new server, not from one of the old single PC.
    if (!context.session.user?.multiCounter) {
      throw new Refusal("Log out, then sign in with your new server administrator account.");
    }
    const { phase } = await askPanel(context, "server", { op: "status" });
    if (phase !== "running") throw new Refusal("Start the shop server first.");
    const own = await askProgram(context, "counterState", { history: "" });
    // The PC could have been paired as some other counter. The program says which counter is its
    // own, and only that one may finish.
    if (own.counterId !== registration.counterId) {
      throw new Refusal(`This PC is paired as “${registration.counterId}”. Pair it as “${own.counterId}”.`);
    }
    await counterOf(context).refreshState();
    // Comes last, so if anything above throws, the stage stays at pairing and finish can be tried
    // again.
    keepUpgradeState(context, { ...state, stage: "complete" });
    return viewOf(context);
  },

  async cancel(context) {
    // Committing and pairing are missing on purpose, as the PC may have changed its role by then.
    // From setup on, unfinished is empty, so the finished safety backup stays on the disk.
    const { moveId, unfinished, owner } = stateIn(context, "preparing", "setup", "transferring", "verified");
    removeUnfinished(unfinished);
    // Else the next try would find the shop database full.
    if (moveId) await askPanel(context, "moving", { op: "takeBack", id: moveId });
    // Whoever begins again weeks later has forgotten that password, and after the switch it is the only one.
    if (owner) {
      // A failure here is only logged, whereas a failed takeBack above ends the cancellation and
      // leaves the stage, so that it can be repeated.
      await askPanel(context, "users", { op: "removeOwner" }).catch((error) =>
        context.log.error("The shop server's owner could not be removed.", error),
      );
    }
    keepUpgradeState(context, { stage: "cancelled" });
    await stopProgram(context);
    return viewOf(context);
  },
};

/** Refuses a step that doesn't belong here: another window may have gone on meanwhile. */
function stateIn(context: HostContext, ...stages: readonly UpgradeState["stage"][]): UpgradeState {
  requireAdministrator(context);
  const state = upgradeState(context);
  // The second condition matters only at idle and cancelled; at the other stages isOffered is true
  // by the stage alone.
  if (!stages.includes(state.stage) || !isOffered(context, state)) {
    throw new Refusal("The upgrade is at another step now. Refresh its status.");
  }
  return state;
}

/** To a shop that sells on this PC alone. */
const isOffered = (context: HostContext, { stage }: UpgradeState): boolean =>
  !["idle", "cancelled"].includes(stage) ||
  (isSetUp(context) && !isCounter(context) && (pcRole(context) ?? "single") === "single");

function viewOf(context: HostContext): UpgradeView {
  const state = upgradeState(context);
  // These two are for the steps themselves and are left out of what the screen gets.
  const { moveId: _, unfinished: __, ...shown } = state;
  const available = state.stage !== "complete" && isOffered(context, state);
  // Status needs no rights, so whoever isn't signed in as an administrator learns only the stage
  // and whether the upgrade is offered, without accounts or backup path.
  if (signedInUser(context)?.role !== "admin") return { available, stage: state.stage };
  const { admin, staff } = storedAccounts(context.database);
  return {
    ...shown,
    available,
    profile: Object.fromEntries(PROFILE.map((key) => [key, readSetting(key, (name) => context.database.get(name))])),
    ownerUsername: admin?.username,
    accounts: staff
      .filter(({ status }) => status !== "Inactive")
      .map((account) => ({
        id: account.id,
        name: account.name,
        username: account.username,
        role: roleOf(account) as Role,
      })),
  };
}

/** Looks what has become of a move whose answer is missing. */
async function settleMove(context: HostContext, state: UpgradeState): Promise<UpgradeState> {
  // Either answer is written to the state: verified with its sums if the move is there, otherwise
  // setup, from where it can be made again.
  const { moved } = await askPanel(context, "moving", { op: "moved", id: state.moveId ?? "" });
  if (moved) return keepVerified(context, state, moved);
  const open: UpgradeState = { ...state, stage: "setup" };
  keepUpgradeState(context, open);
  return open;
}

function keepVerified(context: HostContext, state: UpgradeState, { sums }: Moved): UpgradeState {
  const verified: UpgradeState = { ...state, stage: "verified", verification: { sums } };
  keepUpgradeState(context, verified);
  return verified;
}

/**
 * Reads the accounts afresh, since the screen's list may be old. One that is missing or inactive
 * refuses the whole choice. No accounts give an empty list, for which sharedAccess uses the
 * ordinary cashier's rights.
 */
function chosenStaff({ database }: HostContext, accounts: readonly AccountTransfer[]): UserAccount[] {
  const { staff } = storedAccounts(database);
  return accounts.map(({ id }) => {
    const account = staff.find((row) => row.id === id && row.status !== "Inactive");
    if (!account) throw new Refusal("One of these accounts was removed. Refresh the status and choose again.");
    return account;
  });
}

function checkUsernames(accounts: readonly AccountTransfer[]): void {
  // Compares each account only with those before it, so none matches itself. With equal names at
  // places 0 and 2, it finds the one at 2.
  const repeated = accounts.find((account, place) =>
    accounts.some((other, otherPlace) => otherPlace < place && sameUsername(other.username, account.username)),
  );
  if (repeated) throw new Refusal(`Two of these accounts have the username “${repeated.username.trim()}”.`);
}
