import { defineConfig } from "vitest/config";

process.env.TZ = "Asia/Karachi";
process.env.LANG = "en_PK.UTF-8";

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
          // On a crowded machine a database, a browser or a worker can start too late.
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
