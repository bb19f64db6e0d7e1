import { once } from "node:events";
import type { AddressInfo } from "node:net";
import { createInterface } from "node:readline";
import { createServer, type TLSSocket } from "node:tls";
import { onTestFinished } from "vitest";
import type { MailServer } from "./sendMail";
import { createTestCertificate } from "./testCertificate";

/** A server that is opened anew is still the same one. */
const IDENTITY = createTestCertificate();

export interface ReceivedMail {
  from: string;
  to: string;
  /** As it travelled, the headers first. */
  source: string;
  id: string;
}

/** What a mail server may do instead of its work. */
interface Faults {
  /** The password that it knows; any other is refused. */
  password: string;
  /** What it answers to one command in place of the usual: to "." at the end of a mail, or as its greeting. */
  refusal: { to: "greeting" | "AUTH" | "MAIL" | "RCPT" | "DATA" | "."; says: string } | null;
  /** Only the mail to this address meets the refusal, from the command that names it on. */
  refusedFor: string;
  /** Takes the whole mail to this address, then breaks the line without an answer. */
  breaksOffFor: string;
}

/** A mail server on this PC that speaks SMTP like Gmail's: with TLS from the first byte, and only after a login. */
export async function openMailServer(port = 0, identity = IDENTITY) {
  const mails: ReceivedMail[] = [];
  const faults: Faults = { password: "abcdabcdabcdabcd", refusal: null, refusedFor: "", breaksOffFor: "" };
  const sockets = new Set<TLSSocket>();
  const server = createServer(identity, (socket) => {
    sockets.add(socket);
    socket.on("close", () => sockets.delete(socket)).on("error", () => undefined);
    converse(socket, faults, mails).catch(() => socket.destroy());
  });
  server.on("tlsClientError", () => undefined);
  server.listen(port, "localhost");
  await once(server, "listening");

  const close = async () => {
    for (const socket of sockets) socket.destroy();
    if (server.listening) await new Promise((done) => server.close(done));
  };
  onTestFinished(close);
  const address: MailServer = { host: "localhost", port: (server.address() as AddressInfo).port, ca: identity.cert };
  return { address, mails, faults, close };
}

async function converse(socket: TLSSocket, faults: Faults, mails: ReceivedMail[]): Promise<void> {
  const say = (line: string) => socket.write(`${line}\r\n`);
  let isKnown = false;
  let mail: ReceivedMail = { from: "", to: "", source: "", id: "" };
  let isData = false;

  /** Says the usual, unless it is to refuse here. Answers whether it did the usual. */
  const answer = (command: NonNullable<Faults["refusal"]>["to"], usual: string): boolean => {
    const { refusal, refusedFor } = faults;
    const isRefused = refusal?.to === command && (!refusedFor || refusedFor === mail.to);
    say(isRefused ? refusal.says : usual);
    if (isRefused && refusal.says.startsWith("421")) socket.end();
    return !isRefused;
  };

  answer("greeting", "220 localhost ESMTP");
  for await (const line of createInterface({ input: socket, crlfDelay: Number.POSITIVE_INFINITY })) {
    if (isData) {
      if (line !== ".") {
        mail.source += `${line.replace(/^\.\./, ".")}\n`;
        continue;
      }
      isData = false;
      const received = { ...mail, id: /^Message-ID: (.+)$/im.exec(mail.source)?.[1] ?? "" };
      if (faults.breaksOffFor === mail.to) {
        mails.push(received);
        return void socket.destroy();
      }
      if (answer(".", "250 2.0.0 OK")) mails.push(received);
      continue;
    }
    const [, command = "", rest = ""] = /^(\w+) ?(.*)$/.exec(line) ?? [];
    const address = /<(.*?)>/.exec(rest)?.[1] ?? "";
    switch (command.toUpperCase()) {
      case "EHLO":
        say("250-localhost");
        say("250 AUTH PLAIN");
        break;
      case "AUTH": {
        const [, , password] = Buffer.from(rest.split(" ")[1] ?? "", "base64")
          .toString()
          .split("\0");
        isKnown = password === faults.password;
        answer(
          "AUTH",
          isKnown ? "235 2.7.0 Accepted" : "535-5.7.8 Username and Password not accepted.\r\n535 5.7.8 BadCredentials",
        );
        break;
      }
      case "MAIL":
        mail = { from: address, to: "", source: "", id: "" };
        answer("MAIL", isKnown ? "250 2.1.0 OK" : "530 5.7.0 Authentication Required");
        break;
      case "RCPT":
        mail.to = address;
        answer("RCPT", "250 2.1.5 OK");
        break;
      case "DATA":
        isData = answer("DATA", "354 Go ahead");
        break;
      case "QUIT":
        say("221 2.0.0 Bye");
        socket.end();
        break;
      default:
        say("250 2.0.0 OK");
    }
  }
}
