/*
 * Shows the certificate of the shop server and lets an administrator create, renew, import or
 * export it. `usePanel` reads the state through `readCertificate` and runs each action, so the
 * buttons and the note at the end follow the same panel. Creating and importing both pass through
 * `save`, which sends the address and then announces the change. What the form offers depends on
 * whether a certificate is configured: the address is then fixed, and the button renews instead of
 * creating.
 */
import { BadgeCheck } from "lucide-react";
import { useState } from "react";
import { SHOP_SERVER_CHANGED } from "../../../shared/bridge/counterChannel";
import type { CertificateStatus } from "../../../shared/bridge/serverOperations";
import { formatDateTime } from "../../core/text/format";
import { Button, FormSection, SelectField, TextField } from "../../kit";
import { SECTIONS } from "../guide/guideSteps";
import { PanelButton } from "../panel/PanelButton";
import { PanelNote } from "../panel/PanelNote";
import { announceServerChange } from "../panel/serverChange";
import { shopChannel } from "../panel/shopChannel";
import { usePanel } from "../panel/usePanel";
import { readCertificate } from "./readCertificate";

/**
 * The keys are the names of the operations sent over the channel, so the same word picks the
 * request and its success text.
 */
const SAVED = { generate: "Shop certificate saved.", import: "Protected TLS configuration saved." };
/**
 * For "generate" while the server rests this gives "Shop certificate saved. The shop server has
 * not been started."
 */
const savedText = (op: keyof typeof SAVED, isRunning: boolean) =>
  `${SAVED[op]} ${isRunning ? "The shop server goes on and takes it over within a minute." : "The shop server has not been started."}`;

/** The certificate by which counters know this shop's server. */
export function ServerTls() {
  // Another part of the program can change the server too, so the panel also listens for that
  // event instead of trusting its first read.
  const panel = usePanel({
    read: readCertificate,
    unavailable: "Server certificate status is unavailable. Reopen settings and retry.",
    unfinished: "Server certificate action could not complete. Retry.",
    // The server renews its certificate by itself as it starts.
    hears: [SHOP_SERVER_CHANGED],
  });
  // Undefined means that nobody has touched the field, so the first address found fills it once
  // the read is done. A field that was emptied holds "", which `??` keeps: the address doesn't
  // jump back, and the buttons that need one stay disabled.
  const [chosen, choose] = useState<string>();
  const [showsFiles, showFiles] = useState(false);
  // Until the first read is done this stands for no certificate, no addresses and a resting
  // server.
  const { certificate = {}, addresses = [], isRunning = false } = panel.state ?? {};
  const { configured: isConfigured = false, expired, notYetValid } = certificate;
  // A renewal is for the address that the counters know.
  const host = certificate.host || (chosen ?? addresses[0] ?? "");

  // The announcement waits until `act` has resolved, so that nobody who reads again on that signal
  // does so before the operation has ended. The success text uses `isRunning` as it was at the
  // click.
  const save = async (op: "generate" | "import") => {
    await panel.act(op, () => shopChannel().serverTls({ op, host: host.trim() }), savedText(op, isRunning));
    announceServerChange();
  };
  // Shared by the select and the text field, so the address stays when one replaces the other. It
  // is locked while an action runs and once a certificate exists, whose own host is then the one
  // sent.
  const address = {
    label: "This PC's network address",
    value: host,
    onChange: choose,
    disabled: isConfigured || panel.doing !== undefined,
  };
  // The list of found addresses is offered only for a first certificate made here. With the
  // certificate files open the address is typed, as it need not be among those found. The warning
  // about no address waits for `panel.state`, or it would flash up while the first read is under
  // way.
  return (
    <FormSection id={SECTIONS.certificate} icon={BadgeCheck} title="Shop server certificate" className="scroll-mt-2.5">
      <p className="text-muted">
        The shop server PC makes its own certificate for its network address. Counters check it by comparing the code
        below.
      </p>
      {isConfigured && <Certificate certificate={certificate} />}
      <div className="max-w-95">
        {addresses.length > 0 && !showsFiles && !isConfigured ? (
          <SelectField {...address}>
            {addresses.map((each) => (
              <option key={each}>{each}</option>
            ))}
          </SelectField>
        ) : (
          <TextField {...address} maxLength={45} placeholder="192.168.1.10" />
        )}
      </div>
      {panel.state && addresses.length === 0 && (
        <p className="text-warn">
          No network address was found. Connect this PC to the shop network (cable or Wi-Fi), then reopen Settings.
        </p>
      )}
      <div className="flex flex-wrap items-center gap-2">
        <PanelButton
          panel={panel}
          action="generate"
          variant={isConfigured ? "secondary" : "main"}
          disabled={!host.trim()}
          onClick={() => save("generate")}
        >
          {isConfigured ? "Renew shop certificate" : "Create shop certificate"}
        </PanelButton>
        <Button variant="quiet" aria-expanded={showsFiles} onClick={() => showFiles(!showsFiles)}>
          {showsFiles ? "Hide certificate files" : "Use certificate files instead…"}
        </Button>
      </div>
      {showsFiles && (
        <div className="flex flex-wrap gap-2">
          <PanelButton panel={panel} action="import" disabled={!host.trim()} onClick={() => save("import")}>
            {isConfigured ? "Import renewed certificate and key" : "Import certificate and key"}
          </PanelButton>
          <PanelButton
            panel={panel}
            action="exportCA"
            disabled={!isConfigured || expired || notYetValid}
            onClick={() =>
              panel.act(
                "exportCA",
                () => shopChannel().serverTls({ op: "exportCA" }),
                "Public CA certificate exported.",
              )
            }
          >
            Export public CA
          </PanelButton>
        </div>
      )}
      <p className="text-sm text-muted">
        Renewal keeps the same certificate authority, so counters keep the same code.
      </p>
      <PanelNote panel={panel} waiting="Working…" />
    </FormSection>
  );
}

/**
 * The code is left out when there is none, but the row for the end of validity stays, with nothing
 * after its label if the date is absent.
 */
function Certificate({ certificate }: { certificate: CertificateStatus }) {
  const { comparisonCode, host, validUntil } = certificate;
  const [validity, tone] = validityOf(certificate);
  return (
    <div className="grid gap-1 rounded-lg bg-soft px-3.5 py-3">
      {comparisonCode && (
        <>
          <p className="text-sm text-muted">Code counters must show</p>
          <p className="font-mono text-xl font-strong tracking-wide break-all">{comparisonCode}</p>
        </>
      )}
      <p>Server address: {host}</p>
      <p>Valid until: {validUntil && formatDateTime(validUntil)}</p>
      <p className={tone}>{validity}</p>
    </div>
  );
}

/**
 * The first match wins, so the order is the ranking: with both `missingAddress` and `renewalDue`
 * set, the sentence about the address is shown and the milder one is not.
 */
function validityOf(certificate: CertificateStatus): [sentence: string, tone: string] {
  const { expired, notYetValid, renewalDue, missingAddress } = certificate;
  if (expired) return ["Certificate expired. Renew it before starting the server.", "text-bad"];
  if (notYetValid) return ["Certificate is not yet valid.", "text-bad"];
  // Holds the address itself rather than a flag, so that the sentence can name it.
  if (missingAddress) {
    return [
      `This certificate doesn't name this PC's address ${missingAddress}: new counters can't connect. Import one that does, with its key.`,
      "text-bad",
    ];
  }
  if (renewalDue) return ["Certificate renewal is due soon. Renew it; counters keep the same code.", "text-warn"];
  return ["Certificate is valid.", "text-good"];
}
