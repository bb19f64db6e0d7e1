import { Cable } from "lucide-react";
import { useState } from "react";
import { COUNTER_SETUP_CHANGED } from "../../../shared/bridge/counterChannel";
import { FormSection, TextField } from "../../kit";
import { PanelButton } from "../panel/PanelButton";
import { PanelNote } from "../panel/PanelNote";
import { dataOf, shopChannel } from "../panel/shopChannel";
import { usePanel } from "../panel/usePanel";

/** Makes a paired PC trust its server again, by the server's certificate file. */
export function CounterConnection() {
  const panel = usePanel({
    read: () => dataOf(shopChannel().status()),
    unavailable: "Counter status is unavailable. Reopen settings and retry.",
    unfinished: "Shop connection setup could not complete. Retry.",
    cancelled: "Setup cancelled.",
    hears: [COUNTER_SETUP_CHANGED],
  });
  const [address, type] = useState("");
  const isPaired = panel.state?.configured === true;
  const trust = () =>
    panel.act(
      "trust",
      () => shopChannel().configureTrust(address.trim()),
      ({ url }) => `Shop server trusted: ${url}`,
    );
  return (
    <FormSection icon={Cable} title="Multi-counter connection">
      <p className="text-muted">
        {isPaired
          ? "Counter registration found. Choose the shop server certificate to set up this connection."
          : "Complete counter pairing before connecting this PC to its shop server."}
      </p>
      <form
        className="flex flex-wrap items-end gap-2"
        onSubmit={(event) => {
          event.preventDefault();
          if (address.trim()) void trust();
        }}
      >
        <div className="min-w-0 max-w-100 flex-1">
          <TextField
            label="Shop server address"
            maxLength={200}
            placeholder="https://192.168.1.10:8443"
            disabled={!isPaired || panel.doing !== undefined}
            value={address}
            onChange={type}
          />
        </div>
        <PanelButton
          panel={panel}
          action="trust"
          type="submit"
          className="min-h-9.5"
          disabled={!isPaired || !address.trim()}
        >
          {panel.doing ? "Waiting for confirmation…" : "Choose server certificate"}
        </PanelButton>
      </form>
      <PanelNote panel={panel} waiting="Waiting for confirmation…" />
    </FormSection>
  );
}
