import { dataOf, shopChannel } from "../panel/shopChannel";

/** The server's certificate, the addresses for which one can be made, and whether counters are served already. */
export async function readCertificate() {
  const channel = shopChannel();
  const [certificate, found, server] = await Promise.all([
    dataOf(channel.serverTls({ op: "status" })),
    dataOf(channel.serverTls({ op: "addresses" })).catch(() => undefined),
    dataOf(channel.server({ op: "status" })).catch(() => undefined),
  ]);
  return { certificate, addresses: found?.addresses ?? [], isRunning: server?.phase === "running" };
}
