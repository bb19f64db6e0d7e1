import { dataOf, shopChannel } from "../panel/shopChannel";

/** The server's certificate, and the addresses for which one can be made. */
export async function readCertificate() {
  const channel = shopChannel();
  const [certificate, found] = await Promise.all([
    dataOf(channel.serverTls({ op: "status" })),
    dataOf(channel.serverTls({ op: "addresses" })).catch(() => undefined),
  ]);
  return { certificate, addresses: found?.addresses ?? [] };
}
