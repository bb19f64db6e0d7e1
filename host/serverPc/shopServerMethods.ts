/*
 * Answers what the server PC's own screens ask about the shop server, its certificates, its users
 * and the upgrade. Many operations are only passed on: the session must be an administrator's,
 * then the request goes through askPanel as it came and the answer goes straight back. Others need
 * this PC before or after that call, for dialogs, files, settings or the state of an upgrade. The
 * operation tables are wrapped by answerOperations at the end, which makes them the methods of the
 * bridge.
 */
import { readFileSync } from "node:fs";
import type { HostSide } from "../../shared/bridge/channel";
import type { CounterChannel } from "../../shared/bridge/counterChannel";
import type { OperationRequest } from "../../shared/bridge/operations";
import type { ServerOperations, ServerTlsOperations } from "../../shared/bridge/serverOperations";
import { Refusal } from "../../shared/refusal";
import { requireAdministrator } from "../access/rights";
import { answerOperations, type OperationWork } from "../answerOperations";
import type { HostContext } from "../context";
import { writeDurableFile } from "../database/media/durableFile";
import { ownerOf } from "../shopServer/people/ownerOf";
import { askPanel } from "../shopServer/program/askProgram";
import { serviceWork } from "../shopServer/service/serviceWork";
import { isBeforeSwitch, keepUpgradeState, upgradeState } from "../shopServer/upgradeState";
import { copyWork } from "./copyWork";
import { elsewhereWork } from "./elsewhereWork";
import { oldShopWork } from "./oldShop/oldShopWork";
import { firstSettings } from "./ownServer";
import { sendSettings } from "./sendSettings";
import { upgradeWork } from "./upgrade/upgradeWork";
import { usersWork } from "./usersWork";

const CERTIFICATES = ["pem", "crt", "cer"];

/** Hand an action on to the program, for the administrator alone. */
const forwardServer = (context: HostContext, request: OperationRequest<ServerOperations>): Promise<never> => {
  // Throws before anything is sent, so a refused request doesn't reach the program.
  requireAdministrator(context);
  // A promise of never fits the answer type of each operation, so this one function can stand for
  // all that are merely forwarded. The price is that the compiler checks neither request nor
  // answer here.
  return askPanel(context, "server", request as never) as Promise<never>;
};

const serverWork: OperationWork<ServerOperations> = {
  // The stage is looked at before the rights, so while the switch is unconfirmed even an
  // administrator gets this refusal and nothing is sent.
  start(context, request) {
    // What the counters sell would be lost if the upgrade were cancelled.
    if (isBeforeSwitch(context)) throw new Refusal("Confirm the switch to Server + Main PC first.");
    return forwardServer(context, request);
  },
  stop: forwardServer,
  configureBuiltIn: forwardServer,
  configure: forwardServer,
  async owner(context) {
    requireAdministrator(context);
    return { username: await ownerOf(context) };
  },
  async provision(context, request) {
    requireAdministrator(context);
    // The settings are spread last, so where a name is in both, this PC's value wins over that in
    // the request.
    const answer = await askPanel(context, "server", { ...request, ...firstSettings(context) });
    const upgrade = upgradeState(context);
    // Cancelling an upgrade removes the shop server's owner only if the state names one, so an
    // owner made during the setup step has to be noted here. At other stages the state stays as it
    // is.
    if (upgrade.stage === "setup") keepUpgradeState(context, { ...upgrade, owner: await ownerOf(context) });
    // Else the first counter would begin as another trade's. Where it fails, it is soon tried again.
    await sendSettings(context).catch((error) => context.log.error("The shop's name could not be shared.", error));
    return answer;
  },
  upgradeSchema: forwardServer,
  pairingPending: forwardServer,
  pairingApprove: forwardServer,
  pairingReject: forwardServer,
  counterList: forwardServer,
  counterCreate: forwardServer,
  counterSetBlocked: forwardServer,
  counterReplace: forwardServer,
  counterDelete: forwardServer,
  ...serviceWork,
  ...oldShopWork,
  ...copyWork,
  ...elsewhereWork,
};

const certificateWork: OperationWork<ServerTlsOperations> = {
  status: (context, request) => forwardTls(context, request),
  addresses: (context, request) => forwardTls(context, request),
  generate: (context, request) => forwardTls(context, request),

  async import(context, { host }) {
    requireAdministrator(context);
    const { dialogs } = context.desktop;
    // The second dialog opens only when a certificate was chosen. Closing either one answers
    // cancelled, before a file is read or the server is asked.
    const certificate = await dialogs.chooseFile("Choose the certificate", CERTIFICATES);
    const key = certificate && (await dialogs.chooseFile("Choose its key", ["pem", "key"]));
    if (!certificate || !key) return { cancelled: true };
    const files = { certificate: readFileSync(certificate, "utf8"), key: readFileSync(key, "utf8") };
    // The texts of both files are sent, not their paths.
    return askPanel(context, "serverTls", { op: "import", host, ...files });
  },

  async exportCA(context) {
    requireAdministrator(context);
    // Asked before the save dialog opens, so if the server doesn't answer, nobody has chosen a
    // file in vain.
    const { authority } = await askPanel(context, "serverTls", { op: "authority" });
    const file = await context.desktop.dialogs.chooseSaveFile("Save the public certificate", "kavro-shop-ca.pem");
    if (!file) return { cancelled: true };
    writeDurableFile(file, Buffer.from(authority));
    return { exported: true };
  },
};

/**
 * Op ties the answer to the request: for "status" the caller gets the data of status. The casts
 * inside are needed because askPanel's own types can't follow that.
 */
function forwardTls<Op extends "status" | "addresses" | "generate">(
  context: HostContext,
  request: OperationRequest<ServerTlsOperations, Op>,
): Promise<ServerTlsOperations[Op]["data"]> {
  requireAdministrator(context);
  return askPanel(context, "serverTls", request as never) as Promise<ServerTlsOperations[Op]["data"]>;
}

/** What the server PC's screens do with the shop server. The session of this host decides who may. */
export const shopServerMethods: HostSide<
  Pick<CounterChannel, "server" | "serverTls" | "users" | "upgrade">,
  HostContext
> = {
  server: answerOperations(serverWork),
  serverTls: answerOperations(certificateWork),
  users: answerOperations(usersWork),
  upgrade: answerOperations(upgradeWork),
};
