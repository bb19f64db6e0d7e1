/*
 * Draws the first page of the setup: a coloured panel that presents the app and the steps ahead,
 * and beside it the ways to begin. The page keeps no state; each choice calls a function from its
 * props, and a choice whose optional function is missing isn't drawn at all. A backup that was
 * found changes only the wording and the badge of the restore entry, not what pressing it does. On
 * narrow windows the panel disappears and a small logo line above the choices takes over the app's
 * name.
 */
import {
  ArchiveRestore,
  ArrowRight,
  Building2,
  Database,
  Globe,
  type LucideIcon,
  MonitorCog,
  Package,
  Shield,
  WifiOff,
  Zap,
} from "lucide-react";
import type { BackupFileEntry } from "../../../shared/bridge/backupMethods";
import { APP_NAME } from "../../core/look/appName";
import { formatDateTime } from "../../core/text/format";
import { Badge, BrandLogo, Button } from "../../kit";

/**
 * The position in this list is the number shown beside a step, so the order has to follow that of
 * the wizard. The installation itself isn't listed, as it asks for nothing. Whoever adds or
 * removes an entry must also change the list's spoken label, which says "Four setup steps". Titles
 * are used as React keys and must be unique.
 */
const JOURNEY: readonly { title: string; line: string; icon: LucideIcon }[] = [
  { title: "Business Info", line: "Business type, shop, owner & phone", icon: Building2 },
  { title: "Business Details", line: "Currency, email & other details", icon: Globe },
  { title: "Admin Account", line: "Secure administrator access", icon: Shield },
  { title: "Backup Location", line: "Choose where backups are saved", icon: Database },
];

/**
 * Plain text for the chips at the foot of the panel; nothing is switched on or checked by it. Each
 * text is its own key.
 */
const PROMISES: readonly { text: string; icon: LucideIcon }[] = [
  { text: "Quick setup", icon: Zap },
  { text: "Local shop data", icon: Package },
  { text: "Works offline", icon: WifiOff },
];

/**
 * The two optional functions double as switches: leaving one out removes its entry from the page.
 */
interface Props {
  /** The newest one that was found on this PC. */
  latestBackup?: BackupFileEntry;
  /**
   * Required, so starting a new shop is offered in every case.
   */
  onStart(): void;
  /** Missing in the preview, which has no files to restore from. */
  onRestore?(): void;
  /**
   * Without it, the button for changing between single PC, server and counter is left out.
   */
  onChangeRole?(): void;
}

/** What a shopkeeper sees first. */
export function WelcomePage({ latestBackup, onStart, onRestore, onChangeRole }: Props) {
  // `max-lg:hidden` on the panel and `lg:hidden` on the small logo line are a pair: at any width
  // exactly one of them shows. Changing the breakpoint of one alone would show the app's name
  // twice or not at all. The step numbers get a fixed "0" in front, so 1 becomes "01"; that fits
  // up to nine steps.
  return (
    <div className="flex min-h-0 flex-1 overflow-y-auto">
      <section
        aria-label={`Welcome to ${APP_NAME}`}
        className="flex w-[54%] flex-none flex-col justify-center gap-7 bg-(image:--theme-gradient) px-14 py-8 text-white max-lg:hidden"
      >
        <div className="grid gap-4">
          <span className="justify-self-start rounded-2xl bg-white/95 p-1.5 shadow-popup">
            <BrandLogo size={52} />
          </span>
          <h1>
            <span className="block text-lg">Welcome to</span>
            <span className="block text-[2.5rem] leading-tight font-heavy tracking-tight">{APP_NAME}</span>
          </h1>
          <p className="text-lg">Everything your shop needs, ready in a few simple steps.</p>
        </div>
        <div className="grid max-w-lg gap-3">
          <p className="text-xs font-strong tracking-widest uppercase">Your setup journey</p>
          <ol aria-label="Four setup steps" className="grid gap-2.5">
            {JOURNEY.map(({ title, line, icon: Icon }, index) => (
              <li key={title} className="flex items-center gap-3.5 rounded-xl bg-shade px-3.5 py-2.5">
                <Icon size={20} className="flex-none" aria-hidden />
                <div className="min-w-0 flex-1">
                  <p className="font-strong">{title}</p>
                  <p>{line}</p>
                </div>
                <span className="text-lg font-strong">0{index + 1}</span>
              </li>
            ))}
          </ol>
        </div>
        <ul className="flex flex-wrap gap-2">
          {PROMISES.map(({ text, icon: Icon }) => (
            <li key={text} className="flex items-center gap-1.5 rounded-full bg-shade px-3 py-1 font-semibold">
              <Icon size={14} aria-hidden />
              {text}
            </li>
          ))}
        </ul>
      </section>
      <section
        aria-label={`Set up ${APP_NAME}`}
        className="flex min-w-0 flex-1 flex-col items-center justify-center bg-card px-6 py-8"
      >
        <div className="grid w-full max-w-md gap-5">
          <p className="flex items-center gap-3 text-xl font-heavy lg:hidden">
            <BrandLogo size={40} />
            {APP_NAME}
          </p>
          <header className="grid justify-items-start gap-2">
            <Badge tone="accent">Setup options</Badge>
            <h2 className="text-2xl font-heavy tracking-tight">Choose how to begin</h2>
          </header>
          <div className="card grid justify-items-start gap-2 p-4.5">
            <Badge tone="good">New user</Badge>
            <h3 className="text-lg font-strong">Start a new shop</h3>
            <p className="text-muted text-pretty">First time using {APP_NAME}? Set up your shop from the beginning.</p>
            <Button size="lg" variant="main" onClick={onStart} className="mt-2 w-full">
              Get Started
              <ArrowRight aria-hidden />
            </Button>
          </div>
          {onRestore && <RestoreEntry latestBackup={latestBackup} onRestore={onRestore} />}
          {onChangeRole && (
            <Button variant="quiet" icon={MonitorCog} onClick={onChangeRole} className="h-auto py-2 whitespace-normal">
              Change how this PC is used (single PC, server or counter)
            </Button>
          )}
          <p className="text-center text-muted">Your shop data stays on this PC.</p>
        </div>
      </section>
    </div>
  );
}

/**
 * `onRestore` is required here although the page's own props leave it optional, because the page
 * draws this entry only after checking that it is there. The backup stays optional: without one
 * the entry still works and offers a file or Google Drive.
 */
function RestoreEntry({ latestBackup, onRestore }: Required<Pick<Props, "onRestore">> & Pick<Props, "latestBackup">) {
  // Undefined when no backup was found, which picks the general sentence below instead of "Backup
  // found". The "Recommended" badge depends on the backup itself, not on this text.
  const madeOn = latestBackup && formatDateTime(latestBackup.modifiedAt);
  return (
    <div className="grid gap-2">
      <p className="font-semibold text-muted">Returning to {APP_NAME}?</p>
      <button
        type="button"
        onClick={onRestore}
        className="card flex w-full items-center gap-3 p-3.5 text-left hover:border-focus hover:bg-soft"
      >
        <ArchiveRestore size={22} className="flex-none text-accent" aria-hidden />
        <span className="min-w-0 flex-1">
          <span className="flex flex-wrap items-center gap-2 font-strong">
            Restore my shop from a backup
            {latestBackup && <Badge tone="good">Recommended</Badge>}
          </span>
          <span className="text-muted">
            {madeOn ? `Backup found: ${madeOn}` : "Use a backup file or Google Drive."}
          </span>
        </span>
        <ArrowRight size={16} className="flex-none" aria-hidden />
      </button>
    </div>
  );
}
