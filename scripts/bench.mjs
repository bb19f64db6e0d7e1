// npm run bench: measures the built application on a made-up shop with years of sales.
import { join } from "node:path";
import { build, install, orStop, provideBrowser, root } from "./prepare.mjs";

// Set before the measuring code is loaded, so its local times don't depend on the PC's own zone.
process.env.TZ = "Asia/Karachi";

await orStop(() => {
  install();
  build();
  provideBrowser();
});

/**
 * Imported here and not at the top, where it would be resolved before install() has run.
 */
const { build: compile } = await import("esbuild");
const compiled = join(root, "dist-bench");
const common = { bundle: true, format: "esm", logLevel: "warning" };
/**
 * The inner quotes belong to the value, because esbuild inserts it as code.
 */
const production = { "process.env.NODE_ENV": '"production"' };
await Promise.all([
  compile({
    ...common,
    entryPoints: [join(root, "bench/main.ts")],
    outfile: join(compiled, "main.js"),
    platform: "node",
    packages: "external",
  }),
  compile({
    ...common,
    entryPoints: [join(root, "bench/page.tsx")],
    outfile: join(compiled, "page.js"),
    define: production,
    jsx: "automatic",
    minify: true,
  }),
]);
process.chdir(root);
await import("../dist-bench/main.js");
