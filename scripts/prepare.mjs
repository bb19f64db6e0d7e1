// What both commands need before anything runs: packages, a fresh build, a browser. Plain JavaScript, no packages.
import { spawnSync } from "node:child_process";
import { createHash } from "node:crypto";
import { accessSync, closeSync, constants, existsSync, openSync, readdirSync, readFileSync, statSync } from "node:fs";
import { createRequire } from "node:module";
import { delimiter, dirname, join } from "node:path";
import { fileURLToPath } from "node:url";

export const root = fileURLToPath(new URL("..", import.meta.url));

/** Something a person can mend: printed as it is, without a stack. */
export class Stop extends Error {}

/** Runs a command and ends with its sentence when something is missing. */
export async function orStop(work) {
  try {
    await work();
  } catch (error) {
    if (!(error instanceof Stop)) throw error;
    console.error(error.message);
    process.exit(1);
  }
}

/** Installs the packages when the lock file names others than those that are there. */
export function install() {
  const [major, minor] = process.versions.node.split(".").map(Number);
  if (major < 20 || (major === 20 && minor < 19)) {
    throw new Stop(`This PC has Node.js ${process.versions.node}. Install a newer one from nodejs.org and try again.`);
  }
  const wanted = readPackages("package-lock.json");
  const present = readPackages("node_modules/.package-lock.json");
  const complete = Object.entries(wanted).every(
    ([path, { version, optional }]) => path === "" || optional || present[path]?.version === version,
  );
  if (complete && isMadeForThisNode()) return;
  endService();
  if (isInUse(DATABASE_PROGRAM)) {
    throw new Stop("The shop needs new packages, but it is open. Close its window, then start it again.");
  }

  console.log("Installing the packages. The first time takes a minute or two.");
  const npm = process.env.npm_execpath ?? npmOfWindows();
  const options = ["ci", "--include=dev", "--no-audit", "--no-fund"];
  const held = { cwd: root, encoding: "utf8", maxBuffer: 100_000_000 };
  const { status, stdout, stderr } = npm
    ? spawnSync(process.execPath, [npm, ...options], held)
    : spawnSync("npm", options, held);
  if (status === 0) return;
  const output = `${stdout}${stderr}`;
  if (output.includes("better-sqlite3")) {
    const advice = howToGetDatabase(process.versions.node, wanted["node_modules/better-sqlite3"].engines.node);
    const [, log] = /log of this run can be found in: (.+)/.exec(output) ?? [];
    throw new Stop(log ? `${advice}\nWhat npm did stands in ${log}` : advice);
  }
  console.error(output);
  throw new Stop("The packages could not be installed. What npm says above tells why.");
}

/**
 * Without a ready program for this Node, the database would have to be compiled: a hundred lines about tools that no
 * shop has.
 */
export function howToGetDatabase(node, supported) {
  const versions = supported.match(/\d+(?=\.x)/g).map(Number);
  const newest = versions.filter((version) => version % 2 === 0).at(-1);
  return versions.includes(Number.parseInt(node, 10))
    ? "The shop's database could not be fetched. Connect this PC to the internet, then try again."
    : `The shop's database doesn't run with Node.js ${node}. Install Node.js ${newest} from nodejs.org, then try again.`;
}

function readPackages(file) {
  try {
    return JSON.parse(readFileSync(join(root, file), "utf8")).packages;
  } catch {
    // Not there yet, or spoilt by a power cut: both call for an installation.
    return {};
  }
}

const DATABASE_PROGRAM = join(root, "node_modules/better-sqlite3/build/Release/better_sqlite3.node");

/** A newer Node can't load what was installed for the one before. */
function isMadeForThisNode() {
  try {
    createRequire(import.meta.url)(DATABASE_PROGRAM);
    return true;
  } catch {
    return false;
  }
}

/** Windows keeps the files of running programs, so that an installation would stop halfway. */
function isInUse(file) {
  try {
    closeSync(openSync(file, "r+"));
    return false;
  } catch (error) {
    return error.code === "EBUSY";
  }
}

/** On a server PC the shop server may run in the background, out of these packages. The shop starts it again. */
function endService() {
  if (process.platform === "win32") spawnSync("net", ["stop", "KavroShopServer"], { stdio: "ignore" });
}

/** There the command `npm` is a script, which only a shell can run. The program itself lies beside Node. */
function npmOfWindows() {
  return process.platform === "win32" ? join(dirname(process.execPath), "node_modules/npm/bin/npm-cli.js") : undefined;
}

/** Builds the host and the screens when a source has changed since the last build. */
export function build() {
  const sources = sourcesMark();
  const mark = join(root, "dist/sources");
  if (existsSync(mark) && readFileSync(mark, "utf8") === sources) return;

  console.log("Building the application.");
  // A test run sets NODE_ENV, which would put the libraries' slow development versions into the screens.
  const env = { ...process.env, NODE_ENV: "production" };
  if (!run(process.execPath, [join(root, "scripts/build.mjs"), sources], { env })) {
    throw new Stop("The application could not be built. The lines above tell why.");
  }
}

/** Changes whenever a file that goes into the build is written, added or removed. */
function sourcesMark() {
  const mark = createHash("sha256");
  const add = (path) => {
    const { mtimeMs, size } = statSync(join(root, path));
    mark.update(`${path} ${mtimeMs} ${size}\n`);
  };
  for (const folder of ["shared", "host", "frontend"]) {
    for (const entry of readdirSync(join(root, folder), { recursive: true, withFileTypes: true })) {
      if (!entry.isFile() || /\.test\.tsx?$/.test(entry.name)) continue;
      add(join(entry.parentPath.slice(root.length), entry.name));
    }
  }
  for (const file of ["scripts/build.mjs", "vite.config.ts", "package-lock.json"]) add(file);
  return mark.digest("hex");
}

/** The browser that shows the shop: the one that SHOP_BROWSER names, else the first one found on this PC. */
function findBrowser() {
  const chosen = process.env.SHOP_BROWSER;
  if (chosen) return isProgram(chosen) ? chosen : undefined;
  return usualPlaces().find(isProgram);
}

function usualPlaces() {
  if (process.platform === "win32") {
    const { ProgramFiles, "ProgramFiles(x86)": programFiles32, LOCALAPPDATA } = process.env;
    const folders = [ProgramFiles, programFiles32, LOCALAPPDATA].filter(Boolean);
    return [
      "Google/Chrome/Application/chrome.exe",
      "Microsoft/Edge/Application/msedge.exe",
      "Chromium/Application/chrome.exe",
    ].flatMap((program) => folders.map((folder) => join(folder, program)));
  }
  if (process.platform === "darwin") {
    return ["Google Chrome", "Microsoft Edge", "Chromium"].map(
      (name) => `/Applications/${name}.app/Contents/MacOS/${name}`,
    );
  }
  const folders = ["/usr/bin", "/snap/bin", ...(process.env.PATH ?? "").split(delimiter)];
  return ["google-chrome", "google-chrome-stable", "microsoft-edge", "chromium", "chromium-browser"].flatMap(
    (program) => folders.map((folder) => join(folder, program)),
  );
}

function isProgram(path) {
  try {
    accessSync(path, constants.X_OK);
    return statSync(path).isFile();
  } catch {
    return false;
  }
}

/** Finds a browser or installs one, and leaves its path in SHOP_BROWSER for the host and the tests. */
export function provideBrowser() {
  let browser = findBrowser();
  if (!browser && process.env.SHOP_BROWSER) {
    throw new Stop(`SHOP_BROWSER names a browser that is not there: ${process.env.SHOP_BROWSER}`);
  }
  if (!browser && mayInstallDebianPackages()) {
    console.log("No browser was found. Installing Chromium with apt-get.");
    const env = { ...process.env, DEBIAN_FRONTEND: "noninteractive" };
    run("apt-get", ["update", "-q"], { env }) &&
      run("apt-get", ["install", "-qy", "--no-install-recommends", "chromium", "fonts-liberation"], { env });
    browser = findBrowser();
  }
  if (!browser)
    throw new Stop("No browser was found. Install Google Chrome, Microsoft Edge or Chromium and try again.");
  process.env.SHOP_BROWSER = browser;
}

function mayInstallDebianPackages() {
  return process.platform === "linux" && process.getuid() === 0 && existsSync("/usr/bin/apt-get");
}

function run(program, options, more) {
  return spawnSync(program, options, { cwd: root, stdio: "inherit", ...more }).status === 0;
}

/** Tests that are run without `npm test` need a browser too, and those that start the shop or its server the newest build. */
export function setup({ name }) {
  if (name !== "rules") build();
  provideBrowser();
}
