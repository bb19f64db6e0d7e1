import { mkdtempSync, readdirSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { configDefaults, defineConfig } from "vitest/config";

process.env.TZ = "Asia/Karachi";
process.env.LANG = "en_PK.UTF-8";

// Where nothing else is chosen, a shop's backups lie in the Documents of whoever runs it. Those of tests have no business there.
const home = mkdtempSync(join(tmpdir(), "test-home-"));
process.env.HOME = home;
process.on("exit", () => rmSync(home, { recursive: true, force: true }));

/** What tests import that starts a database, a service or a browser. `scripts/startNothing.ts` tells when one is missing. */
const STARTERS =
  /from "(?:playwright-core|node:child_process|\.[^"]*\/(?:testServer|testServerPc|testStore|testCounter|builtInPostgres|askProgram|pagesToPaper|openBrowser|helperProcess|opener)|\.\/(?:serverProgram|updateMethods|randomWalk))"/;

const besideTheCode = ["shared", "host", "frontend", "scripts"].flatMap((folder) =>
  readdirSync(join(import.meta.dirname, folder), { recursive: true, encoding: "utf8" })
    .filter((file) => /\.test\.(?:tsx?|mjs)$/.test(file))
    .map((file) => join(folder, file).replaceAll("\\", "/")),
);
const services = besideTheCode.filter((file) => STARTERS.test(readFileSync(join(import.meta.dirname, file), "utf8")));

export default defineConfig({
  test: {
    // The tests run side by side, so that what they do and wait for can take its time.
    testTimeout: 60_000,
    hookTimeout: 60_000,
    expect: { poll: { timeout: 10_000, interval: 20 } },
    projects: [
      {
        extends: true,
        test: {
          name: "rules",
          include: ["{shared,host,frontend,scripts}/**/*.test.{ts,tsx,mjs}"],
          exclude: [...configDefaults.exclude, ...services],
          setupFiles: "scripts/startNothing.ts",
          globalSetup: "scripts/prepare.mjs",
        },
      },
      {
        extends: true,
        test: {
          name: "services",
          include: services,
          // On a crowded machine a database, a service or a browser can start too late. A rule that fails by chance is wrong.
          retry: 1,
          globalSetup: "scripts/prepare.mjs",
        },
      },
      {
        extends: true,
        test: {
          name: "journeys",
          // After the rules, and a browser for every other processor: a cashier's screen has a PC to itself.
          sequence: { groupOrder: 1 },
          maxWorkers: "50%",
          include: ["tests/**/*.test.ts"],
          globalSetup: "scripts/prepare.mjs",
          // A whole day of a shop beside others takes minutes. Each step in it has the half minute of the browser's waits.
          testTimeout: 240_000,
          expect: { poll: { timeout: 30_000, interval: 20 } },
          // As above. What is really broken fails each time.
          retry: 2,
        },
      },
    ],
  },
});
