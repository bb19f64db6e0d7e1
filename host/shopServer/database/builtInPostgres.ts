import { execFile, spawn } from "node:child_process";
import { once } from "node:events";
import { chownSync, existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { createServer } from "node:net";
import { dirname, join } from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import { promisify } from "node:util";
import type { ClientConfig } from "pg";
import { finish, keepBeside, removeFolder } from "../../database/media/durableFile";
import { DamagedDatabase, hasSpace, obstacleIn, whyNotStarted } from "./damagedDatabase";
import type { PostgresHome } from "./postgresHome";

const run = promisify(execFile);
const USER = "kavro";
/** It may have to put a crash right first. */
const START_LIMIT = 120;
const LEFTOVERS_LIMIT = 2_000;

/** The database server that comes with the shop. Only this PC reaches it, by a password that nobody types. */
export class BuiltInPostgres {
  readonly #home: PostgresHome;
  readonly #password: string;
  readonly #options: string;
  #port = 0;
  #reviving: Promise<unknown> | undefined;
  #hasEnded = false;

  /** `options` are PostgreSQL's own, for tests that needn't survive a power cut. */
  constructor(home: PostgresHome, password: string, options = "") {
    this.#home = home;
    this.#password = password;
    this.#options = options;
  }

  /** Starts it, with an empty store where there is none, and answers how to reach it. `mustExist` where a shop was kept. */
  async start(mustExist = false): Promise<ClientConfig> {
    await this.#takeSuccessor();
    if (existsSync(join(this.#home.data, "PG_VERSION"))) await this.#end();
    else if (mustExist) throw new DamagedDatabase("its files are missing");
    else await this.#create();
    this.#port = await freePort();
    const told = this.#diary().length;
    await this.#start().catch(async (error) => {
      // One that is only too slow would go on without its shop server.
      const isSlow = await this.#isRunning();
      await this.#end().catch(() => undefined);
      throw (isSlow ? undefined : whyNotStarted(this.#home.data, this.#diary().slice(told))) ?? error;
    });
    return { host: "127.0.0.1", port: this.#port, user: USER, password: this.#password };
  }

  /** Makes room for a store of its own. The one that is here was made for settings that are gone, with their password. */
  async beginAnew(): Promise<void> {
    await this.#end();
    keepBeside(this.#home.data);
  }

  /** Starts it again where it was, after something has ended it: a full memory, or somebody at the list of programs. */
  async revive(): Promise<void> {
    if (this.#hasEnded) throw new Error("The shop database was closed.");
    this.#reviving ??= this.#end()
      .then(() => this.#start())
      .finally(() => {
        this.#reviving = undefined;
      });
    await this.#reviving;
  }

  async #start(): Promise<void> {
    // A text without blanks: Windows hands it on through a shell.
    const settings = `-p ${this.#port} -c listen_addresses=127.0.0.1 -c unix_socket_directories= ${this.#options}`;
    const log = forShell(this.#diaryFile);
    const start = () => this.#control("start", "-w", "-t", String(START_LIMIT), "-l", log, "-o", settings);
    // What a killed one has left behind may still be ending.
    await start().catch(() => pause(LEFTOVERS_LIMIT).then(start));
  }

  /** For good: one that is just being started again ends as well. */
  async stop(): Promise<void> {
    this.#hasEnded = true;
    await this.#reviving?.catch(() => undefined);
    await this.#end();
  }

  /** An empty store beside this one, for a shop that is to take its place. What an earlier try has left there goes. */
  async successor(): Promise<BuiltInPostgres> {
    const successor = new BuiltInPostgres(
      { ...this.#home, data: `${this.#home.data}.filling` },
      this.#password,
      this.#options,
    );
    await successor.discard();
    return successor;
  }

  /** Takes it off the disk. */
  async discard(): Promise<void> {
    await this.#end();
    removeFolder(this.#home.data);
  }

  /** This successor is complete, and was stopped. Whatever happens now, the next start of the shop's store puts it there. */
  succeed(): void {
    const { data } = this.#home;
    if (!hasSpace(data))
      throw Object.assign(new Error("The disk has no room for a second database."), { code: "ENOSPC" });
    finish(data, data.replace(/filling$/, "filled"));
  }

  /** The store that was here stays beside the new one. */
  async #takeSuccessor(): Promise<void> {
    const { data } = this.#home;
    // Of a try that was cut off, what it had started can still run.
    if (existsSync(`${data}.filling`)) await this.successor();
    const successor = `${data}.filled`;
    if (!existsSync(successor)) return;
    await this.#end();
    keepBeside(this.#home.data);
    finish(successor, data);
  }

  get #diaryFile(): string {
    return join(this.#home.data, "start.log");
  }

  #diary(): string {
    return existsSync(this.#diaryFile) ? readFileSync(this.#diaryFile, "utf8") : "";
  }

  /** Also ends one that a killed shop server has left running. */
  async #end(): Promise<void> {
    this.#forgetDead();
    if (await this.#isRunning()) await this.#control("stop", "-w", "-m", "fast");
  }

  #isRunning(): Promise<boolean> {
    return this.#control("status").then(
      () => true,
      () => false,
    );
  }

  /**
   * A database that was killed has left its number, which another process can have by now. Nobody else works with this
   * folder, so it is safe to say so.
   */
  #forgetDead(): void {
    const file = join(this.#home.data, "postmaster.pid");
    if (process.platform !== "linux" || !existsSync(file)) return;
    const [pid] = readFileSync(file, "utf8").split("\n");
    const commandLine = `/proc/${pid}/cmdline`;
    if (!existsSync(commandLine) || !readFileSync(commandLine, "utf8").includes("postgres")) rmSync(file);
  }

  /** Half a new store of a PC that was switched off meanwhile is begun anew. A damaged one is kept beside the new one. */
  async #create(): Promise<void> {
    const { programs, data, runAs } = this.#home;
    const fresh = `${data}.new`;
    const passwordFile = join(dirname(data), "password");
    removeFolder(fresh);
    // By itself initdb would look at every folder above it, which the user of a Windows service can't.
    mkdirSync(fresh, { mode: 0o700 });
    if (runAs) chownSync(fresh, runAs.uid, runAs.gid);
    writeFileSync(passwordFile, this.#password, { mode: 0o600 });
    if (runAs) chownSync(passwordFile, runAs.uid, runAs.gid);
    try {
      const form = ["--encoding=UTF8", "--no-locale", "--auth=scram-sha-256"];
      const options = [`--pgdata=${fresh}`, `--username=${USER}`, `--pwfile=${passwordFile}`, ...form];
      await run(join(programs, "initdb"), options, { ...runAs, cwd: programs, windowsHide: true });
    } catch (error) {
      removeFolder(fresh);
      throw obstacleIn(dirname(data), String(error)).obstacle ?? error;
    } finally {
      rmSync(passwordFile, { force: true });
    }
    keepBeside(this.#home.data);
    finish(fresh, data);
  }

  /**
   * Its output is nobody's: on Windows the database would hold it open for as long as it runs. The folder is no argument,
   * for that would go through a shell.
   */
  async #control(command: string, ...options: string[]): Promise<void> {
    const { programs, data, runAs } = this.#home;
    const env = { ...process.env, PGDATA: data };
    const place = { ...runAs, env, cwd: programs, windowsHide: true, stdio: "ignore" } as const;
    const [code] = await once(spawn(join(programs, "pg_ctl"), [command, ...options], place), "exit");
    if (code !== 0) throw new Error(`pg_ctl ${command} ended with ${code}. More stands in the database's start.log.`);
  }
}

/** A path that pg_ctl puts between double quotes into a command: a shell must not read more into it than a name. */
const forShell = (path: string) => (process.platform === "win32" ? path : path.replace(/[\\"$`]/g, "\\$&"));

/** A port that nobody uses now. */
function freePort(): Promise<number> {
  return new Promise((resolve, reject) => {
    const server = createServer();
    server.on("error", reject);
    server.listen(0, "127.0.0.1", () => {
      const address = server.address();
      server.close(() => resolve(typeof address === "object" && address ? address.port : 0));
    });
  });
}
