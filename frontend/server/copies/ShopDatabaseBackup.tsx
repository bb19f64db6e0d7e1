/*
 * Saves the shared shop database to an encrypted file and restores it from one.
 * `ShopDatabaseBackup` only decides whether the card is there, and `SharedCopy` holds the password
 * and the panel. Both actions go through `work`, but they need opposite states: a backup needs the
 * server running, a restore needs it at rest. The status read by the panel is what enables the
 * buttons.
 */
import { DatabaseBackup, RefreshCw } from "lucide-react";
import { useState } from "react";
import { MIN_PASSWORD_LENGTH } from "../../../shared/people/accounts";
import { useAuth } from "../../core/auth";
import { usePcRole } from "../../core/usePcRole";
import { Card, PasswordField } from "../../kit";
import { PanelButton } from "../panel/PanelButton";
import { PanelNote } from "../panel/PanelNote";
import { dataOf, shopChannel } from "../panel/shopChannel";
import { useMakingRoom } from "../panel/useMakingRoom";
import { usePanel } from "../panel/usePanel";
import { isAtRest } from "../setup/serverForms";

/** The encrypted copy of the database that all counters share. Only the administrator of the server PC sees it. */
export function ShopDatabaseBackup() {
  // Both hooks run before the return below, so their order stays the same while the role of the PC
  // is still unknown.
  const { user } = useAuth();
  const role = usePcRole();
  if (!window.posCounter || user?.role !== "admin" || role !== "server") return null;
  // Whoever signs in next finds no password of somebody else.
  return <SharedCopy key={user.id} />;
}

function SharedCopy() {
  const panel = usePanel({
    read: () => dataOf(shopChannel().server({ op: "status" })),
    unavailable: "Server status is unavailable. Refresh and retry.",
    unfinished: "Shop backup action could not complete. Check server status and retry.",
  });
  const [password, typePassword] = useState("");
  // All three are undefined until the first read is done, which keeps both buttons disabled: the
  // phase isn't "running" and nothing counts as configured.
  const { phase, configured, autoStart } = panel.state ?? {};
  const { makingRoom, question } = useMakingRoom();
  // Holds for a restore as well as for a backup.
  const isShort = password.length < MIN_PASSWORD_LENGTH;

  // Empties the field before the work starts, so the password doesn't stay on screen while it runs
  // or if it fails. The operation still sends what was typed, because `password` here is the value
  // of the render in which the button was pressed. A restore runs inside `makingRoom`, which
  // supplies `confirmed`, while a backup is sent directly. Only the answer to a backup has a
  // `filePath`, and that tells the two success texts apart.
  const work = (op: "backup" | "restore") => {
    typePassword("");
    return panel.act(
      op,
      () =>
        op === "backup"
          ? shopChannel().server({ op, password })
          : makingRoom((confirmed) => shopChannel().server({ op, password, confirmed })),
      (data) =>
        "filePath" in data
          ? `Encrypted shared database saved: ${data.filePath}`
          : "Shared database restored. Start the shop server in Settings → System, then refresh the counters.",
    );
  };
  // A restore needs a configured server that rests and doesn't start by itself: with the phase
  // "stopped" but `autoStart` on, the button stays disabled. `question` belongs to `makingRoom`
  // and has to be rendered here, or what it asks before a restore would not be seen.
  return (
    <Card title="Shared shop database backup — server PC" icon={DatabaseBackup}>
      <div className="grid gap-2.5">
        <p>
          Save all counters’ shared products, stock, sales and ledgers in one encrypted .kvrodb file. The local PC
          backups below are separate. Keep a copy on another drive.
        </p>
        <p className="text-muted">
          Back up while the server runs. For a recovery, stop the server in Settings → System. The configured PostgreSQL
          database must be empty; existing records are refused. A damaged one is put aside first, and a wrong copy that
          was just brought in.
        </p>
        <p className="text-muted">
          Product photo files and protected server/TLS settings are separate; preserve those too. This backup is manual;
          the schedule below covers the local PC only.
        </p>
        <div className="max-w-95">
          <PasswordField
            label="Backup password (at least 6 characters)"
            autoComplete="new-password"
            maxLength={1024}
            disabled={panel.doing !== undefined}
            value={password}
            onChange={typePassword}
          />
        </div>
        <p className="text-sm text-muted">
          Keep the password safely. A lost password cannot be recovered. Choose a new filename each time; existing
          backup files are never overwritten.
        </p>
        <div className="flex flex-wrap gap-2">
          <PanelButton panel={panel} action="status" icon={RefreshCw} onClick={panel.refresh}>
            Refresh server status
          </PanelButton>
          <PanelButton
            panel={panel}
            action="backup"
            variant="main"
            disabled={isShort || phase !== "running"}
            onClick={() => work("backup")}
          >
            Save shared database
          </PanelButton>
          <PanelButton
            panel={panel}
            action="restore"
            disabled={isShort || !configured || !isAtRest({ phase }) || autoStart}
            onClick={() => work("restore")}
          >
            Restore to empty database
          </PanelButton>
        </div>
        <PanelNote panel={panel} waiting="Working on the shared database. Keep Kavro POS open…" />
      </div>
      {question}
    </Card>
  );
}
