/*
 * Shows where backups go and lets the user change it: a folder on this PC and Google Drive, each
 * drawn by the same small row component. Folder and Drive state come from the caller, and this
 * card holds only whether the path dialog is open. Browsing uses the desktop's folder picker where
 * there is one and a typed path elsewhere. The Drive buttons merely start an action; its questions
 * and messages appear through DriveDialogs, which shares the same `drive` object.
 */
import { Cloud, CloudCheck, CloudDownload, FolderOpen, HardDrive } from "lucide-react";
import { type ReactNode, useState } from "react";
import { useBizInfo } from "../../core/settings/useBizInfo";
import { showFailure } from "../../core/showFailure";
import { howMany } from "../../core/text/format";
import { Badge, Button, Card } from "../../kit";
import type { BackupFolder } from "../screen/useBackupFolder";
import { DriveDialogs } from "./DriveDialogs";
import { PathDialog } from "./PathDialog";
import type { GoogleDrive } from "./useGoogleDrive";

interface Props {
  folder: BackupFolder;
  drive: GoogleDrive;
  /** Only for the administrator. */
  onRestoreFromDrive?(): void;
}

/** The folder on this PC and the shop's Google Drive. */
export function DestinationsCard({ folder, drive, onRestoreFromDrive }: Props) {
  // Whether PathDialog is open, which happens only where the desktop offers no folder picker.
  const [isTyping, setTyping] = useState(false);
  // `info` can be missing, and until it is there the card shows `path` and neither the Open button
  // nor a warning.
  const { path, info } = folder;
  const { adminEmail } = useBizInfo();
  const browse = async () => {
    const choose = window.posDesktop?.chooseBackupFolder;
    // Covers both a page without the desktop bridge and a bridge without this method.
    if (!choose) return setTyping(true);
    try {
      const chosen = await choose();
      // An empty answer means that no folder was picked, so the saved one stays as it is.
      if (chosen) await folder.save(chosen);
    } catch (failure) {
      // Takes failures of the picker and of saving alike, since both are awaited inside the try.
      showFailure(failure, "The folder could not be chosen.");
    }
  };
  // Drive has three states here. Connected shows the account's email. Not connected while
  // `sendsCopies` still holds means that copies are expected but no longer arrive, hence the
  // warning. With neither, the row only invites to connect. "No More Copies" depends on
  // `sendsCopies` rather than on the connection, so copies can also be ended after the connection
  // was lost.
  return (
    <Card title="Where Backups Are Saved" icon={HardDrive}>
      <div className="grid gap-2.5">
        <Destination
          icon={<FolderOpen size={18} aria-hidden />}
          title="Local Folder"
          text={
            <>
              <p className="truncate font-mono text-sm" title={info?.folder ?? path}>
                {info?.folder ?? path}
              </p>
              {info?.writable && <p>{`${howMany(info.files, "backup file")} in this folder`}</p>}
              {info && !info.writable && (
                <p className="text-warn">
                  {info.isSilent ? "This folder does not answer" : "This folder cannot be written to"} — backups will
                  fail. Choose another folder.
                </p>
              )}
            </>
          }
        >
          {info && <Button onClick={folder.open}>Open</Button>}
          <Button onClick={browse}>Browse</Button>
        </Destination>
        <Destination
          icon={drive.isConnected ? <CloudCheck size={18} aria-hidden /> : <Cloud size={18} aria-hidden />}
          title="Google Drive"
          text={
            drive.isConnected ? (
              <p className="wrap-anywhere">
                <Badge tone="good">Connected</Badge> {adminEmail}
              </p>
            ) : drive.sendsCopies ? (
              <p className="text-warn">The connection is lost, so backups are not copied any more. Connect it again.</p>
            ) : (
              "Backups upload to your own Google Drive. We can only see files this app creates."
            )
          }
        >
          {drive.isConnected && onRestoreFromDrive && (
            <Button icon={CloudDownload} onClick={onRestoreFromDrive}>
              Restore Latest From Google Drive
            </Button>
          )}
          {drive.sendsCopies && <Button onClick={() => drive.askToEnd(true)}>No More Copies</Button>}
          <Button onClick={drive.connect}>{drive.isConnected ? "Connected" : "Connect Google Account"}</Button>
        </Destination>
        <p className="rounded-lg bg-warn-soft px-3 py-2 text-warn">
          A backup kept only on this computer is not a backup. If the hard disk fails, both are lost. Add Google Drive
          or a USB folder.
        </p>
      </div>
      {isTyping && <PathDialog initial={path} onConfirm={folder.save} onCancel={() => setTyping(false)} />}
      <DriveDialogs drive={drive} />
    </Card>
  );
}

/**
 * The frame that both destinations share; what differs between them comes in as text and buttons.
 */
interface DestinationProps {
  icon: ReactNode;
  title: string;
  text: ReactNode;
  /** The buttons. */
  children: ReactNode;
}

function Destination({ icon, title, text, children }: DestinationProps) {
  // The text sits in a div because callers pass whole paragraphs as well as a plain string. The
  // label gives the section its accessible name.
  return (
    <section aria-label={title} className="flex flex-wrap items-center gap-3 rounded-lg border border-line px-3 py-2.5">
      <span className="flex-none text-accent">{icon}</span>
      <div className="min-w-60 flex-1 text-muted">
        <h3 className="font-strong text-ink">{title}</h3>
        {text}
      </div>
      <div className="flex flex-none flex-wrap gap-2">{children}</div>
    </section>
  );
}
