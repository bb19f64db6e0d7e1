/*
 * Lets an administrator point a paired PC at its shop server by choosing the server's certificate
 * file. The panel reads pairing and trust together, and from these come the text, the suggested
 * address and whether the form can be used. Sending goes through `panel.act`.
 */
import { Cable } from "lucide-react";
import { useState } from "react";
import { COUNTER_SETUP_CHANGED } from "../../../shared/bridge/counterChannel";
import { FormSection, TextField } from "../../kit";
import { PanelForm } from "../panel/PanelForm";
import { PanelNote } from "../panel/PanelNote";
import { dataOf, shopChannel } from "../panel/shopChannel";
import { usePanel } from "../panel/usePanel";

async function readConnection() {
  const channel = shopChannel();
  // Only the counter status is essential: if it fails, the whole read fails. A failed pairing
  // status merely leaves the server unknown.
  const [{ configured }, pairing] = await Promise.all([
    dataOf(channel.status()),
    dataOf(channel.pairing({ op: "status" })).catch(() => undefined),
  ]);
  // An address that isn't trusted yet is dropped, so `server` being set means that the connection
  // stands.
  return { isPaired: configured, server: pairing?.trusted ? pairing.url : undefined };
}

/** Makes a paired PC trust its server again, by the server's certificate file. */
export function CounterConnection() {
  const panel = usePanel({
    read: readConnection,
    unavailable: "Counter status is unavailable. Reopen settings and retry.",
    unfinished: "Shop connection setup could not complete. Retry.",
    cancelled: "Setup cancelled.",
    hears: [COUNTER_SETUP_CHANGED],
  });
  // Undefined until somebody types. After that the typed text wins even when empty, so clearing
  // the field doesn't bring the known address back.
  const [typed, type] = useState<string>();
  const { isPaired = false, server } = panel.state ?? {};
  const address = typed ?? ((isPaired && server) || "");
  // The success text names the address from the answer, not the one typed.
  const trust = () =>
    panel.act(
      "trust",
      () => shopChannel().configureTrust(address.trim()),
      ({ url }) => `Shop server trusted: ${url}`,
    );
  return (
    <FormSection icon={Cable} title="Multi-counter connection">
      <p className="text-muted">{connectionText(isPaired, server)}</p>
      <PanelForm
        panel={panel}
        action="trust"
        send={panel.doing ? "Waiting for confirmation…" : "Choose server certificate"}
        disabled={!isPaired || !address.trim()}
        onSend={trust}
      >
        <TextField
          label="Shop server address"
          maxLength={200}
          placeholder="https://192.168.1.10:8443"
          disabled={!isPaired}
          value={address}
          onChange={type}
        />
      </PanelForm>
      <PanelNote panel={panel} waiting="Waiting for confirmation…" />
    </FormSection>
  );
}

/**
 * Not paired comes first, because an address is of no use before pairing.
 */
function connectionText(isPaired: boolean, server: string | undefined): string {
  if (!isPaired) return "Complete counter pairing before connecting this PC to its shop server.";
  return server
    ? "This PC is connected to its shop server: there is nothing to do here. Only when the server PC gets a new certificate from a file, choose that here."
    : "Counter registration found. Choose the shop server certificate to set up this connection.";
}
