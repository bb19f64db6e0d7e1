/*
 * Prepares the PC for its role as server: a certificate for the counters, saved server settings
 * and a server administrator. Three sources are watched side by side, namely the certificate
 * panel, the server status and the owner, and the way on opens when all of them are in order.
 * `useCertificate` holds the certificate state and may create one unasked, while `CertificateBox`
 * shows it and offers the choice when there are several addresses.
 */
import { ShieldCheck } from "lucide-react";
import { useEffect, useEffectEvent, useRef, useState } from "react";
import { SHOP_SERVER_CHANGED } from "../../../shared/bridge/counterChannel";
import { SIGN_IN_AS_BEFORE, type UpgradeView } from "../../../shared/bridge/upgradeOperations";
import { FormSection, SelectField } from "../../kit";
import { readCertificate } from "../certificate/readCertificate";
import { PanelButton } from "../panel/PanelButton";
import { PanelNote } from "../panel/PanelNote";
import { announceServerChange, useOwner } from "../panel/serverChange";
import { dataOf, shopChannel } from "../panel/shopChannel";
import { useLead } from "../panel/useLead";
import { type Panel, usePanel } from "../panel/usePanel";
import { ShopServerSetup } from "../setup/ShopServerSetup";

interface Props {
  ownerUsername: string;
  /**
   * The panel of the whole upgrade, needed for the button that leads on. The certificate and the
   * server status have panels of their own, so their errors stay separate from it.
   */
  panel: Panel<UpgradeView>;
  onNext(): void;
}

/** Makes the PC ready to be a server, before anything moves. */
export function UpgradeServerSetup({ ownerUsername, panel, onNext }: Props) {
  const certificate = useCertificate();
  // The settings are saved by `ShopServerSetup` further down, not here, so this panel listens for
  // the server change to learn of it.
  const server = usePanel({
    read: () => dataOf(shopChannel().server({ op: "status" })),
    unavailable: "Server status is unavailable. Refresh and retry.",
    unfinished: "",
    hears: [SHOP_SERVER_CHANGED],
  });
  const hasOwner = Boolean(useOwner());
  // The strict comparison makes a status that has not been read yet count as not saved.
  const isSaved = server.state?.configured === true;
  // A certificate alone is not enough while its panel is still at work, so the button also waits
  // for that to end.
  const isReady = certificate.isReady && certificate.panel.doing === undefined && isSaved && hasOwner;
  // The lead goes to the footer and not to its button, so the hint comes into view together with
  // the way on.
  const lead = useLead<HTMLElement>(isReady);
  return (
    <>
      <p>
        {!hasOwner &&
          "Create the server administrator: a user name of your choice and a new password of 6 or more characters. "}
        {`${SIGN_IN_AS_BEFORE} Then old passwords remain only in the recovery copy.`}
      </p>
      <CertificateBox certificate={certificate} />
      <ShopServerSetup upgrade setupOnly ownerUsername={ownerUsername} />
      <footer ref={lead} className="flex flex-wrap items-center justify-between gap-3">
        <p className="text-muted">{hintFor(isSaved, hasOwner, certificate.isReady)}</p>
        <PanelButton panel={panel} action="preview" variant="main" disabled={!isReady} onClick={onNext}>
          Next: preview transfer →
        </PanelButton>
      </footer>
    </>
  );
}

/**
 * Names the first thing still open, in the order in which the shopkeeper should do it. With saved
 * settings, no owner and a finished certificate, the answer is the text of step 2.
 */
function hintFor(isSaved: boolean, hasOwner: boolean, isCertified: boolean): string {
  if (!isSaved) return "Step 1: press “Verify and save” in the server settings above.";
  if (!hasOwner) {
    return "Step 2: enter the owner username and a new password (6+ characters) above, then press “Prepare initial shop owner”.";
  }
  return isCertified
    ? "Everything is ready. Press Next."
    : "The secure connection for counters above is not ready yet.";
}

/**
 * Taken from the hook itself, so a value added to its result reaches `CertificateBox` without a
 * second declaration.
 */
type CertificateSetup = ReturnType<typeof useCertificate>;

/** The certificate for the counters. Where the PC has one address only, it is made without asking. */
function useCertificate() {
  const panel = usePanel({
    read: readCertificate,
    unavailable: "Certificate status is unavailable. Retry.",
    unfinished: "The secure certificate could not be created. Retry.",
  });
  // Before the first answer there is no certificate and the address list is empty, which keeps the
  // box from offering anything too early.
  const { certificate, addresses = [] } = panel.state ?? {};
  // An expired certificate, or one that is not valid yet, counts as not ready even though it is
  // configured, so it is replaced in the same way as a missing one.
  const isReady = certificate?.configured === true && !certificate.expired && !certificate.notYetValid;

  // The announcement waits for the request to end, so listeners that read the server again do not
  // do so halfway through.
  const create = async (host: string) => {
    await panel.act("generate", () => shopChannel().serverTls({ op: "generate", host }));
    announceServerChange();
  };
  // A ref, because setting it needs no render. It allows one automatic attempt for each mounting;
  // after a failure the retry button takes over.
  const hasTried = useRef(false);
  // An effect event sees the latest certificate and addresses, although the effect that calls it
  // depends on `isKnown` alone.
  const createByItself = useEffectEvent(() => {
    const isMissing = certificate && !isReady;
    // One address leaves `others` empty and goes on. Two leave one in `others` and stop, since the
    // shopkeeper has to choose. None leaves `only` undefined and stops too.
    const [only, ...others] = addresses;
    if (!isMissing || !only || others.length > 0 || hasTried.current) return;
    // Set before the request starts, so another call during it cannot create a second certificate.
    hasTried.current = true;
    void create(only);
  });
  const isKnown = panel.state !== undefined;
  // Runs the attempt when the first state arrives. Later reads leave `isKnown` true and do not
  // start it again.
  useEffect(() => {
    if (isKnown) createByItself();
  }, [isKnown]);

  return { panel, certificate, addresses, isReady, create };
}

function CertificateBox({
  certificate: { panel, certificate, addresses, isReady, create },
}: {
  certificate: CertificateSetup;
}) {
  const [chosen, choose] = useState("");
  // The shopkeeper's own choice comes first, then the host of the present certificate, then the
  // first address found. With addresses A and B and an expired certificate for B, the list starts
  // on B until A is picked.
  const host = chosen || certificate?.host || addresses[0] || "";
  // A single address gets its certificate unasked, so its button appears only after an error. With
  // several addresses the button is there from the start and keeps its "Create" wording.
  const canRetry = addresses.length === 1 && panel.error !== "";
  return (
    <FormSection icon={ShieldCheck} title="Secure connection for counters">
      {isReady && (
        <p>
          Ready. A secure certificate is set up for this PC ({certificate?.host}).
          {certificate?.comparisonCode && (
            <>
              {" "}
              Code counters will show: <b className="font-mono">{certificate.comparisonCode}</b>
            </>
          )}
        </p>
      )}
      {!isReady && panel.state && addresses.length === 0 && (
        <p className="text-warn">
          No network address was found. Connect this PC to the shop network (cable or Wi-Fi), then reopen this screen.
        </p>
      )}
      {!isReady && addresses.length > 1 && (
        <div className="max-w-95">
          <SelectField label="This PC’s network address" value={host} onChange={choose}>
            {addresses.map((address) => (
              <option key={address}>{address}</option>
            ))}
          </SelectField>
        </div>
      )}
      {!isReady && (addresses.length > 1 || canRetry) && (
        <PanelButton
          panel={panel}
          action="generate"
          className="justify-self-start"
          disabled={!host}
          onClick={() => create(host)}
        >
          {canRetry ? "Retry certificate" : "Create secure certificate"}
        </PanelButton>
      )}
      <PanelNote panel={panel} waiting="Preparing the secure certificate…" />
    </FormSection>
  );
}
