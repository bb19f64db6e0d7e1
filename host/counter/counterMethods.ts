/*
 * Answers what the screens ask about the shop server and takes their changes to it. Each method
 * gets the host context, and a request where there is one, and passes its work through inEnvelope
 * or answerOperations. Status, trust, pairing and the lost server can be asked on a PC that
 * belongs to no shop. The changes go through onCounter, which checks that this PC is a counter
 * before any work begins.
 */
import type { HostSide } from "../../shared/bridge/channel";
import type { CounterChannel } from "../../shared/bridge/counterChannel";
import { Refusal } from "../../shared/refusal";
import { answerOperations, inEnvelope } from "../answerOperations";
import type { HostContext } from "../context";
import { isCounter } from "../database/place";
import { addProducts, answerAccounts, answerCatalogue, answerPurchases, answerStock } from "./changeMethods";
import { counterOf } from "./counter";
import { formerCounter, lostServerWork } from "./lostServer";
import { pairingWork } from "./pairingWork";
import { answerSalesReview } from "./salesReview";
import { trustCertificate } from "./trustCertificate";

type OfThisPc = Omit<CounterChannel, "server" | "serverTls" | "users" | "upgrade" | "onSessionChanged">;

/** The shop server, as the screens of any PC see it. */
export const counterMethods: HostSide<OfThisPc, HostContext> = {
  status: (context) =>
    inEnvelope(context, () => {
      // There may be no state and nobody signed in, so the flags are compared with true or
      // undefined and come out as plain booleans: without an account, signedIn, isAdmin and
      // mustChangePassword are all false.
      const { isPaired, isCutOff, awaySince, state, session } = counterOf(context);
      return {
        configured: isPaired,
        isServerPc: state?.isServer === true,
        signedIn: session.account !== undefined,
        isAdmin: session.account?.isAdmin === true,
        mustChangePassword: session.account?.mustChangePassword === true,
        isCutOff,
        awaySince,
        former: formerCounter(context),
      };
    }),

  syncStatus: (context) =>
    inEnvelope(context, () => {
      const { waiting, refused } = context.database.queries.counterWork.counts();
      return { active: isCounter(context), pending: waiting, conflicts: refused };
    }),

  // Null covers both a PC that is no counter, where clocks() isn't even called, and a counter
  // whose clocks() gives nothing.
  clocks: (context) =>
    inEnvelope(context, async () => (isCounter(context) && (await counterOf(context).clocks())) || null),

  configureTrust: (context, address) => inEnvelope(context, () => trustCertificate(context, address)),
  pairing: answerOperations(pairingWork),
  lostServer: answerOperations(lostServerWork),
  customer: onCounter(answerAccounts),
  purchase: onCounter(answerPurchases),
  stock: onCounter(answerStock),
  editCatalogue: onCounter(answerCatalogue),
  addProducts: onCounter(addProducts),
  salesReview: onCounter(answerSalesReview),
};

/** A change for the shop server, on a PC that belongs to one. */
function onCounter<Request, Answer>(work: (context: HostContext, request: Request) => Answer | Promise<Answer>) {
  return (context: HostContext, request: Request) =>
    inEnvelope(context, () => {
      // Checked at each call, since a PC can become a counter while the program runs.
      if (!isCounter(context)) throw new Refusal("This PC is not connected to a shop server.", "NOT_A_COUNTER");
      return work(context, request);
    });
}
