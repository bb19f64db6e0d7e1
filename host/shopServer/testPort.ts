/**
 * A port for a test's own shop server, another one at each try: the server of a failed try may still run. It lies below
 * the ports that the system lends to outgoing connections.
 */
export function testPort(): number {
  return 20_000 + Math.floor(Math.random() * 12_000);
}
