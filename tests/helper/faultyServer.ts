import { existsSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { temporaryFolder } from "./host";
import { openShop, type Shop } from "./shop";

interface FaultyServer extends Shop {
  nextFault(kind: "stands still" | "fails" | "hangs up"): void;
  /** The fault has come. */
  hadFault(): boolean;
}

/**
 * Opens a server PC whose shop server has a fault as soon as a file names it: the next change is stored, and then it
 * "stands still" before anybody hears of it, "fails" instead of answering, or "hangs up".
 */
export async function openFaultyServer(): Promise<FaultyServer> {
  const file = join(await temporaryFolder(), "fault");
  const script = `
    import { existsSync, readFileSync, rmSync } from "node:fs";
    import { ServerResponse } from "node:http";
    const { end } = ServerResponse.prototype;
    ServerResponse.prototype.end = function (...parts) {
      if (this.req?.url !== "/shop/command" || !existsSync(${JSON.stringify(file)})) return end.apply(this, parts);
      const kind = readFileSync(${JSON.stringify(file)}, "utf8");
      rmSync(${JSON.stringify(file)});
      if (kind === "fails") return end.call(this, '{"ok":false,"error":"The shop server could not do this.","code":"FAILED"}');
      if (kind === "hangs up") return this.req.socket.destroy();
      process.kill(process.pid, "SIGSTOP");
      return end.apply(this, parts);
    };`;
  process.env.NODE_OPTIONS = `--import "data:text/javascript,${encodeURIComponent(script)}"`;
  const shop = await openShop({ as: "admin", entries: { pos_tax_enabled: false } });
  delete process.env.NODE_OPTIONS;
  return {
    ...shop,
    nextFault: (kind) => writeFileSync(file, kind),
    hadFault: () => !existsSync(file),
  };
}
