/*
 * Puts the upgrade in front of the usual panels for an administrator while one is available and
 * not complete. The status read decides between three outcomes: the upgrade with the option to
 * join a shop, the children, or a small form for reading the status again.
 */
import { RefreshCw, ServerCog } from "lucide-react";
import { type ReactNode, useState } from "react";
import { useAuth } from "../../core/auth";
import { FormSection } from "../../kit";
import { JoinShop } from "../pairing/JoinShop";
import { PanelButton } from "../panel/PanelButton";
import { PanelNote } from "../panel/PanelNote";
import { dataOf, shopChannel } from "../panel/shopChannel";
import { usePanel } from "../panel/usePanel";
import { UpgradePanel } from "./UpgradePanel";
import { WAITS_FOR } from "./upgradeSteps";

/** Offers the administrator of a single PC to make it a server; everybody else sees the usual panels. */
export function SinglePcUpgrade({ children }: { children: ReactNode }) {
  const { user } = useAuth();
  // The status panel lives in a component of its own, so its hooks are mounted for administrators
  // alone and other roles send no upgrade request from here.
  return user?.role === "admin" ? <UpgradeOrPanels>{children}</UpgradeOrPanels> : children;
}

function UpgradeOrPanels({ children }: { children: ReactNode }) {
  const panel = usePanel({
    read: () => dataOf(shopChannel().upgrade({ op: "status" })),
    unavailable: "Upgrade status is unavailable. Refresh and retry.",
    unfinished: "Upgrade action could not complete. Refresh status and retry; billing stays paused.",
  });
  // Joining another shop hides the upgrade offer, while `JoinShop` stays mounted and is told about
  // it through the same flag.
  const [hasJoined, setJoined] = useState(false);
  const view = panel.state;
  // A stage with an entry in `WAITS_FOR` is an upgrade already under way. Joining is then left
  // out, so the PC is not offered both ways at once.
  if (view?.available && view.stage !== "complete") {
    return (
      <>
        {!hasJoined && <UpgradePanel panel={panel} view={view} />}
        {!WAITS_FOR[view.stage] && <JoinShop hasJoined={hasJoined} onJoined={() => setJoined(true)} />}
      </>
    );
  }
  // A known status that is unavailable or complete leads to the children. Without any status the
  // form below stays, so the usual panels do not appear before the answer is in.
  if (view) return children;
  return (
    <FormSection icon={ServerCog} title="Upgrade to Server + Main PC">
      {!panel.error && <p className="text-muted">Reading upgrade status…</p>}
      <PanelNote panel={panel} waiting="Reading upgrade status…" />
      <PanelButton
        panel={panel}
        action="status"
        icon={RefreshCw}
        className="justify-self-start"
        onClick={panel.refresh}
      >
        Refresh upgrade status
      </PanelButton>
    </FormSection>
  );
}
