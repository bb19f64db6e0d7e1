/*
 * Runs a real test server and checks whom a counter believes when another certificate is shown to
 * it. The counter pairs first, then the server gets new certificates, and the proof is asked for
 * by registration and by shop id. At last a relay passes the question on to the real server. Its
 * answer must not count, since a proof is made over the authority that was shown as well as over
 * the secret.
 */
import { once } from "node:events";
import { createServer } from "node:https";
import type { AddressInfo } from "node:net";
import { text } from "node:stream/consumers";
import { afterAll, beforeAll, expect, onTestFinished, test } from "vitest";
import { testSecretFile } from "../desktop/testSecretFile";
import { ShopCertificates } from "../shopServer/certificates/shopCertificates";
import { openTestServer, type TestServer } from "../shopServer/testServer";
import { provenServer, serverOfShop } from "./provenAuthority";
import { ServerConnection } from "./serverConnection";

let server: TestServer;
beforeAll(async () => {
  server = await openTestServer();
});
afterAll(() => server?.close());

async function newCertificates() {
  const certificates = new ShopCertificates(testSecretFile(), Date.now);
  await certificates.generate("127.0.0.1");
  return certificates;
}

test("a counter takes a new authority from its own server alone", async () => {
  const { known } = await server.pair("Till");
  const registration = { id: known.registrationId ?? "", secret: known.secret ?? "" };
  const [shop, impostor] = [await newCertificates(), await newCertificates()];
  server.door.renew(shop.forServer());
  expect((await provenServer(server.url, registration))?.authority.trim()).toBe(shop.authority());
  // An unknown id is refused by the server, and the refusal reaches the caller. A wrong secret for
  // a known id still gets an answer, but its proof doesn't match, which gives undefined.
  await expect(provenServer(server.url, { ...registration, id: "another" })).rejects.toThrow("doesn't know");
  expect(await provenServer(server.url, { ...registration, secret: "another" })).toBeUndefined();
  // The shop's id tells one shop from another, and makes nobody trusted.
  expect(await serverOfShop(server.url, server.store.value("server:shop")?.text)).toMatchObject({ restored: "" });
  expect(await serverOfShop(server.url, "another shop")).toBeUndefined();

  // Somebody on the network who has the shop's own server answer the question.
  const { cert, key } = impostor.forServer();
  // The relay answers with the true proof, made for the shop's authority. The counter checks it
  // against the impostor's, which it saw itself.
  const between = createServer({ cert, key }, async (request, response) => {
    const shopServer = new ServerConnection({ url: server.url, authority: shop.authority() }, () => ({}));
    const data = await shopServer.ask("prove", JSON.parse(await text(request)));
    shopServer.close();
    response.end(JSON.stringify({ ok: true, data }));
  }).listen(0, "127.0.0.1");
  onTestFinished(() => void between.close());
  await once(between, "listening");
  const url = `https://127.0.0.1:${(between.address() as AddressInfo).port}`;
  expect(await provenServer(url, registration)).toBeUndefined();
});
