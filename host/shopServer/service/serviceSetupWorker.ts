import { spawnSync } from "node:child_process";
import { realpathSync } from "node:fs";
import { dirname, join } from "node:path";
import { plainPath } from "../database/plainPath";
import { AS_SERVICE, NO_SUCH_SERVICE, SERVICE, windowsProgram } from "./windowsService";

// Windows runs this with an administrator's rights. It ends with Windows' own error number: nothing else is heard of it.
const [, , task, folder = "", user = ""] = process.argv;

/** A plain user of the service's own: PostgreSQL refuses to work for an administrator, as the system's own account is. */
const SERVICE_USER = `NT SERVICE\\${SERVICE}`;
const SHOWN_NAME = "Kavro POS Shop Server";
const SYSTEM = "*S-1-5-18";
const ADMINISTRATORS = "*S-1-5-32-544";

/** After a fault: soon at first, then every minute. */
const RESTARTS = ["reset=", "86400", "actions=", "restart/5000/restart/15000/restart/60000"];
/** What Windows allows with any service. */
const USUAL_RIGHTS =
  "D:(A;;CCLCSWRPWPDTLOCRRC;;;SY)(A;;CCDCLCSWRPWPDTLOCRSDRCWDWO;;;BA)(A;;CCLCSWLOCRRC;;;IU)(A;;CCLCSWLOCRRC;;;SU)";
const START_AND_STOP = "CCLCSWRPWPLOCRRC";
const FIREWALL = ["advfirewall", "firewall"];

process.exitCode = task === "install" ? install() : remove();

function install(): number {
  const node = realpathSync.native(process.execPath);
  const program = join(plainPath(import.meta.dirname), "shopServiceWorker.js");
  // The service's user can enter these folders, but not look at those above them.
  const options = "--preserve-symlinks --preserve-symlinks-main";
  const command = `"${node}" ${options} "${program}" "${plainPath(folder)}" ${AS_SERVICE}`;
  const within = (who: string, rights: string) => `${who}:(OI)(CI)${rights}`;
  const owners = [SYSTEM, ADMINISTRATORS, `*${user}`].map((who) => within(who, "F"));
  const steps = [
    ["sc", "create", SERVICE, "binPath=", command, "start=", "auto", "obj=", SERVICE_USER, "DisplayName=", SHOWN_NAME],
    ["sc", "description", SERVICE, "Keeps the shared shop for its counters, also while Kavro POS is closed."],
    ["sc", "failure", SERVICE, ...RESTARTS],
    ["sc", "failureflag", SERVICE, "1"],
    ["sc", "privs", SERVICE, "SeChangeNotifyPrivilege"],
    ["sc", "sidtype", SERVICE, "unrestricted"],
    // Who runs the shop starts the service again, and ends it before an update.
    ["sc", "sdset", SERVICE, `${USUAL_RIGHTS}(A;;${START_AND_STOP};;;${user})`],
    ["icacls", node, "/grant", `${SERVICE_USER}:RX`],
    ["icacls", dirname(dirname(import.meta.dirname)), "/grant", within(SERVICE_USER, "RX")],
    // Records that are brought in lie in the shop's own data.
    ["icacls", dirname(folder), "/grant", within(SERVICE_USER, "M")],
    // Here lie the secrets, which Windows opens for everybody on this PC who can read the files.
    ["icacls", folder, "/inheritance:r", "/grant:r", ...owners, within(SERVICE_USER, "M")],
  ];
  // One of an earlier shop on this PC would be in the way.
  remove();
  for (const [name = "", ...options] of steps) {
    const code = run(name, ...options);
    if (code === 0) continue;
    remove();
    return code;
  }
  // Windows asks nobody whether counters may reach a service. Where another firewall is at work, this does nothing.
  const allowed = ["dir=in", "action=allow", "remoteip=localsubnet", `program=${node}`, `service=${SERVICE}`];
  run("netsh", ...FIREWALL, "add", "rule", `name=${SHOWN_NAME}`, ...allowed);
  return 0;
}

function remove(): number {
  // The shop, which goes on meanwhile, would start it again.
  run("sc", "config", SERVICE, "start=", "disabled");
  // Waits until the database is closed.
  run("net", "stop", SERVICE);
  run("netsh", ...FIREWALL, "delete", "rule", `name=${SHOWN_NAME}`);
  const code = run("sc", "delete", SERVICE);
  return code === NO_SUCH_SERVICE ? 0 : code;
}

function run(name: string, ...options: string[]): number {
  return spawnSync(windowsProgram(name), options, { stdio: "ignore", windowsHide: true }).status ?? -1;
}
