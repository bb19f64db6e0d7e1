/*
 * Looks for a newer version, downloads its program, checks it against the signed release and
 * starts it as installer. The progress lives in one state object, which is replaced as a whole and
 * pushed to the screens at each change. Its flags canDownload and canInstall guard the next step,
 * so a call out of turn just returns the state as it is. The release on offer is kept beside it
 * and has to be set before a state is shown, because version and size are taken from it.
 */
import { spawn } from "node:child_process";
import { once } from "node:events";
import { mkdir } from "node:fs/promises";
import { join } from "node:path";
import { version as currentVersion } from "../../package.json";
import type { UpdateState } from "../../shared/bridge/updateMethods";
import type { HostContext } from "../context";
import { askWindows } from "../desktop/windows/askWindows";
import { downloadProgram, isProgramOf, type Release, type Releases } from "./releases";

const LOOK_EVERY_MS = 6 * 60 * 60 * 1000;
/** Somebody may have to fetch the administrator. */
const CONSENT_LIMIT = 10 * 60 * 1000;

/**
 * Each state starts from these values, so a flag that a change doesn't name falls back to false.
 * That is how a step under way locks out the others.
 */
const RESTING = { currentVersion, percent: 0, message: "", canDownload: false, canInstall: false };

/** Brings new versions of the application to this PC, and tells the screens how far that is. */
export class Updater {
  readonly #context: HostContext;
  readonly #releases: Releases | null;
  readonly #closeShop: () => void;
  readonly #folder: string;
  /**
   * One path for all versions: a new download overwrites the last, and only the hash tells which
   * release the file belongs to.
   */
  readonly #program: string;
  /**
   * Undefined until a newer version is found, and again when the feed offers none.
   */
  #release: Release | undefined;
  #state: UpdateState;

  constructor(context: HostContext, releases: Releases | null, closeShop: () => void) {
    this.#context = context;
    this.#releases = releases;
    this.#closeShop = closeShop;
    this.#folder = join(context.dataFolder, "updates");
    this.#program = join(this.#folder, process.platform === "win32" ? "update.exe" : "update");
    this.#state = releases
      ? { ...RESTING, status: "idle" }
      : { ...RESTING, status: "unconfigured", message: "This installation is not set up for updates." };
    if (!releases) return;
    void this.#lookQuietly(releases);
    // Without unref this timer alone would keep the process from ending.
    setInterval(() => this.#lookQuietly(releases), LOOK_EVERY_MS).unref();
  }

  get state(): UpdateState {
    return this.#state;
  }

  async check(): Promise<UpdateState> {
    if (!this.#releases || this.#isOccupied()) return this.#state;
    this.#show({ status: "checking", message: "Looking for a new version…" });
    try {
      this.#offer(await this.#look(this.#releases));
    } catch (error) {
      const message = "New versions could not be looked up. Check the internet connection and try again.";
      // A version found earlier is still on offer after a failed look, so it stays downloadable.
      this.#fail(message, error, { canDownload: this.#release !== undefined });
    }
    return this.#state;
  }

  /** Begins the download; the screens are told how it goes on. */
  download(): UpdateState {
    // #download shows "downloading" before its first await. So the state returned here is already
    // the new one, and canDownload is false for a second click.
    if (this.#release && this.#state.canDownload) void this.#download(this.#release);
    return this.#state;
  }

  async install(): Promise<UpdateState> {
    const release = this.#release;
    if (!release || !this.#state.canInstall) return this.#state;
    // This also clears canInstall, so neither a second click nor installAtEnd starts another
    // installer.
    this.#show({ status: "installing", message: "Kavro POS is restarting to install the update." });
    // The screens hear the answer first.
    if (await this.#startInstaller(release)) setTimeout(this.#closeShop, 500);
    return this.#state;
  }

  /** For the end of the shop: what is downloaded by then is installed, and the shop stays closed. */
  async installAtEnd(): Promise<void> {
    if (this.#release && this.#state.canInstall) await this.#startInstaller(this.#release, "--stay-closed");
  }

  async #startInstaller(release: Release, ...options: string[]): Promise<boolean> {
    try {
      // The file may have lain on the disk since an earlier run, so its hash is compared again
      // right before it is started.
      if (!(await isProgramOf(release, this.#program))) {
        this.#fail("The downloaded update is damaged. Download it again.", undefined, { canDownload: true });
        return false;
      }
      // The backup comes before the start: if it fails, the installer doesn't run, and canInstall
      // lets the person try again.
      await this.#context.database.backup(join(this.#folder, "before-update.db"));
      await startInstaller(this.#program, ["--wait-for", String(process.pid), ...options]);
      return true;
    } catch (error) {
      this.#fail("The update could not be installed. Please try again.", error, { canInstall: true });
      return false;
    }
  }

  /** While something is under way or waits to be installed, nothing else is looked for. */
  #isOccupied(): boolean {
    // A failed start keeps canInstall, so it counts as waiting too.
    return this.#state.canInstall || ["checking", "downloading", "installing"].includes(this.#state.status);
  }

  /** Without a network everything stays as it is. */
  async #lookQuietly(releases: Releases): Promise<void> {
    const found = await this.#look(releases).catch(() => undefined);
    // Asked only after the feed has answered, since a check or a download may have begun
    // meanwhile, and its state must not be overwritten.
    if (found && !this.#isOccupied()) this.#offer(found);
  }

  async #look(releases: Releases) {
    const release = await releases.latest();
    // A program left by an earlier run is recognised here and offered as ready, without a second
    // download.
    return { release, isDownloaded: await isProgramOf(release, this.#program) };
  }

  #offer({ release, isDownloaded }: { release: Release; isDownloaded: boolean }): void {
    // Runs of digits are compared as numbers: 9.10.0 comes after 9.9.0, which plain text would
    // order the other way. The same version gives 0 and is no news.
    const isNewer = release.version.localeCompare(currentVersion, "en", { numeric: true }) > 0;
    this.#release = isNewer ? release : undefined;
    if (!isNewer) this.#show({ status: "idle", message: "Kavro POS is up to date." });
    else if (isDownloaded) this.#showReady();
    else this.#show({ status: "available", canDownload: true });
  }

  async #download(release: Release): Promise<void> {
    this.#show({ status: "downloading" });
    try {
      await mkdir(this.#folder, { recursive: true });
      await downloadProgram(release, this.#program, (transferredBytes) => {
        const percent = Math.floor((transferredBytes / release.sizeBytes) * 100);
        // Chunks arrive more often than whole percents, so only a higher one is pushed. Of
        // 5,000,000 bytes, 49,999 are still 0 percent and 50,000 are 1.
        if (percent > this.#state.percent) this.#show({ status: "downloading", percent, transferredBytes });
      });
      // The download itself stops only at too many bytes; a short or altered file is noticed here.
      if (!(await isProgramOf(release, this.#program))) throw new Error("The download is not the signed program");
      this.#showReady();
    } catch (error) {
      const message = "The update could not be downloaded. Check the internet connection and try again.";
      this.#fail(message, error, { canDownload: true });
    }
  }

  #showReady(): void {
    this.#show({ status: "ready", percent: 100, canInstall: true });
  }

  #fail(message: string, cause: unknown, next: Partial<UpdateState> = {}): void {
    this.#context.log.error(message, cause);
    this.#show({ status: "error", message, ...next });
  }

  #show(change: Partial<UpdateState> & Pick<UpdateState, "status">): void {
    const offer = this.#release && { version: this.#release.version, sizeBytes: this.#release.sizeBytes };
    // The order matters: the change comes last, so it wins over the resting values and the offer.
    this.#state = { ...RESTING, ...offer, ...change };
    this.#context.push("posDesktop.onUpdateState", this.#state);
  }
}

/**
 * The installer waits until this process has ended and replaces the program. Then it opens the shop again, unless it is
 * to stay closed.
 */
async function startInstaller(program: string, options: string[]): Promise<void> {
  if (process.platform === "win32") {
    // As if opened by hand: Windows then asks for the administrator's consent where the program needs it.
    if (await askWindows("openTarget", [program, options.join(" ")], CONSENT_LIMIT)) return;
    throw new Error("Windows didn't start the installer.");
  }
  const installer = spawn(program, options, { detached: true, stdio: "ignore" });
  // A program that can't be started emits "error" instead, which makes this reject and reaches the
  // caller's catch.
  await once(installer, "spawn");
  // The installer waits for this process to end, so this process must not stay alive for the
  // installer.
  installer.unref();
}
