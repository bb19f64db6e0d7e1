// Builds the host, the page's side of the bridge and the screens into dist/.
import { existsSync, readdirSync, readFileSync, renameSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import esbuild from "esbuild";
import { build as buildScreens } from "vite";
import { root } from "./prepare.mjs";

const sources = process.argv[2] ?? "";
// Built beside the old one and then put in its place, so that nothing that runs meanwhile meets half a build.
const fresh = join(root, `dist-${process.pid}`);
/** Windows refuses to remove and to rename what a virus scanner still reads, and it reads whatever is new. */
const REMOVAL = { recursive: true, force: true, maxRetries: 10 };

/** The program itself, the shop server, and each worker thread (`…Worker.ts`) as a file of its own beside it. */
function hostPrograms() {
  const workers = readdirSync(join(root, "host"), { recursive: true }).filter((file) => file.endsWith("Worker.ts"));
  return ["main.ts", "shopServer/program/shopServer.ts", ...workers].map((file) => join(root, "host", file));
}

/** Packages are read where they lie, but for one of a hundred files: reading those takes longer than all the others. */
function packagesBeside() {
  const { dependencies } = JSON.parse(readFileSync(join(root, "package.json"), "utf8"));
  return Object.keys(dependencies).filter((name) => name !== "zod");
}

try {
  await Promise.all([
    esbuild.build({
      entryPoints: hostPrograms(),
      outdir: join(fresh, "host"),
      entryNames: "[name]",
      bundle: true,
      splitting: true,
      format: "esm",
      platform: "node",
      target: "node20",
      external: packagesBeside(),
      sourcemap: true,
      logLevel: "warning",
    }),
    esbuild.build({
      entryPoints: [join(root, "frontend/bridge/main.ts")],
      outfile: join(fresh, "bridge.js"),
      bundle: true,
      format: "iife",
      target: "chrome120",
      logLevel: "warning",
    }),
    buildScreens({
      configFile: join(root, "vite.config.ts"),
      build: { outDir: join(fresh, "screens") },
      logLevel: "warn",
    }),
  ]);
  writeFileSync(join(fresh, "sources"), sources);
  await putInPlace();
} catch (error) {
  // esbuild, whose failures carry the warnings too, has printed its own findings already.
  if (!error.warnings) console.error(error.message);
  process.exitCode = 1;
} finally {
  rmSync(fresh, REMOVAL);
}

async function putInPlace() {
  const current = join(root, "dist");
  for (let tries = 1; ; tries++) {
    rmSync(current, REMOVAL);
    try {
      return renameSync(fresh, current);
    } catch (error) {
      // Another start has built the same meanwhile.
      if (existsSync(join(current, "sources"))) return;
      if (tries === 50) throw error;
      await pause(200);
    }
  }
}
