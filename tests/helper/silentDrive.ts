import { type ChildProcess, spawn, spawnSync } from "node:child_process";
import { closeSync, existsSync, openSync } from "node:fs";
import { atEnd } from "./host";

/**
 * Makes a folder like one on a network drive whose server is gone: whoever looks into it waits until what this returns is
 * called. Where the tests may not mount anything, all processes that the host starts for such looks stand still instead:
 * then it `holdsAll`.
 */
export function silence(folder: string, host: ChildProcess): (() => void) & { holdsAll: boolean } {
  const mounted = mountSilence(folder);
  const end = mounted ?? stopLooks(host);
  atEnd(async () => end());
  return Object.assign(end, { holdsAll: !mounted });
}

/** A file system whose program never reads a question. */
function mountSilence(folder: string): (() => void) | undefined {
  if (!existsSync("/dev/fuse") || process.getuid?.() !== 0) return undefined;
  const program = openSync("/dev/fuse", "r+");
  const options = "fd=3,rootmode=40000,user_id=0,group_id=0";
  const stdio = ["ignore", "ignore", "ignore", program] as const;
  const { status } = spawnSync("mount", ["-i", "-t", "fuse", "-o", options, "silence", folder], { stdio: [...stdio] });
  let isOpen = true;
  const end = () => {
    // Whoever waits is told then that nobody is there.
    if (isOpen) closeSync(program);
    isOpen = false;
    spawnSync("umount", ["-l", folder]);
  };
  if (status === 0) return end;
  end();
  return undefined;
}

function stopLooks({ pid }: ChildProcess): () => void {
  const signal = (name: "STOP" | "CONT") =>
    spawn("pkill", [`-${name}`, "-P", String(pid), "-f", "apartWorker"], { stdio: "ignore" });
  const timer = setInterval(() => signal("STOP"), 20);
  return () => {
    clearInterval(timer);
    signal("CONT");
  };
}
