/*
 * Gives a paired counter a new address and certificate for its server, once a trial question has
 * been answered there. The registration is used as it stands, so the counter needn't be approved
 * again. Cancelling or any failure before the last step leaves the stored pairing as it was.
 */
import { X509Certificate } from "node:crypto";
import { readFileSync } from "node:fs";
import { Refusal } from "../../shared/refusal";
import { requireAdministrator } from "../access/rights";
import type { HostContext } from "../context";
import { counterOf } from "./counter";
import { checkedAddress } from "./pairingWork";
import { NoAnswer, ServerConnection } from "./serverConnection";

/** Sets the trust of a registered counter up again, by the certificate file that the server PC has saved. */
export async function trustCertificate(
  context: HostContext,
  address: string,
): Promise<{ cancelled?: boolean; url?: string }> {
  requireAdministrator(context);
  const { pairing, link, isPaired } = counterOf(context);
  const { registration } = pairing.kept;
  if (!registration || !isPaired)
    throw new Refusal("Complete counter pairing before connecting this PC to its shop server.");
  const url = checkedAddress(address);
  const file = await context.desktop.dialogs.chooseFile("Choose the certificate of the shop server", [
    "pem",
    "crt",
    "cer",
  ]);
  if (!file) return { cancelled: true };
  const server = { url, authority: readCertificate(file) };
  // A connection apart from the counter's link, which isn't touched until the trial has passed.
  const connection = new ServerConnection(server, () => ({
    registrationId: registration.id,
    secret: registration.secret,
  }));
  try {
    await connection.ask("counterState", { history: "" });
  } catch (error) {
    // Whatever else goes wrong keeps its own message, as the advice below fits only a missing
    // answer.
    if (!(error instanceof NoAnswer)) throw error;
    throw new Refusal("No shop server with this certificate answers at this address. Check both.");
  } finally {
    connection.close();
  }
  // Stored before the link reopens, so that it can't start again ahead of the change.
  pairing.change({ server });
  link.reopen();
  return { url };
}

function readCertificate(file: string): string {
  try {
    // Node reads PEM and DER alike, and toString always gives PEM, so one text form is stored.
    return new X509Certificate(readFileSync(file)).toString();
  } catch {
    throw new Refusal("This file holds no certificate. Choose the one that the server PC has saved.");
  }
}
