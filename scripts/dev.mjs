// npm run dev: the same host, with screens that renew themselves as their files change.
import { createServer as createProbe } from "node:net";
import { join } from "node:path";
import { build, install, orStop, provideBrowser, root } from "./prepare.mjs";

await orStop(() => {
  install();
  build();
  provideBrowser();
});

const { createServer } = await import("vite");
const port = await freePort();
const screens = await createServer({
  configFile: join(root, "vite.config.ts"),
  // The pages come through the host's address, the news about changed files straight from here.
  server: { host: "127.0.0.1", port, strictPort: true, hmr: { clientPort: port } },
});
await screens.listen();
process.env.SHOP_SCREENS = `http://127.0.0.1:${port}`;
await import("../dist/host/main.js");

function freePort() {
  return new Promise((resolve) => {
    const probe = createProbe().listen(0, "127.0.0.1", () => {
      const { port } = probe.address();
      probe.close(() => resolve(port));
    });
  });
}
