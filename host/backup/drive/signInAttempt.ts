/*
 * Carries one sign-in through a small HTTP server that lives only as long as the attempt. The
 * constructor prepares the address and the server, start listens and then opens the browser, and
 * the browser comes back with a code that is exchanged for tokens, checked and saved. Success,
 * refusal, failure and timeout all go through end, as does a cancellation from outside, and the
 * first call decides. The result never rejects, and it comes only after the server has closed.
 */
import { randomBytes } from "node:crypto";
import { once } from "node:events";
import { createServer, type Server } from "node:http";
import type { DriveSignIn } from "../../../shared/bridge/backupMethods";
import type { HostContext } from "../../context";
import { plainEmail, saveDriveAccount, shopEmail } from "./driveAccount";
import { googleAddresses } from "./googleAddresses";
import type { GoogleClient } from "./googleClient";
import { emailOf, exchangeCode, mayUseDrive, signInAddress } from "./googleSignIn";
import { noteSendsCopies } from "./sendsCopies";

const LONGEST_SIGN_IN = 120_000;
/** The browser gets as long to show the last answer. */
const LAST_ANSWER = 1_500;

interface Reply {
  text: string;
  status?: number;
  /** Given when the attempt is over with it. */
  result?: DriveSignIn;
}

const failed = (code: Exclude<DriveSignIn, { ok: true }>["code"]): DriveSignIn => ({ ok: false, code });

/** One sign-in to Google in the PC's browser, from its first page until the shop's Google Drive is connected or it isn't. */
export class SignInAttempt {
  readonly address: string;
  readonly result: Promise<DriveSignIn>;
  /**
   * Goes to Google within the address and comes back with the browser, which is how a return from
   * an earlier attempt is told apart.
   */
  readonly #state = randomBytes(24).toString("hex");
  readonly #back = googleAddresses().back;
  readonly #server: Server;
  #hasEnded = false;
  #timer: NodeJS.Timeout | undefined;
  /**
   * Does nothing only until the constructor puts in the promise's own function, which happens
   * before the constructor returns.
   */
  #resolve: (result: DriveSignIn) => void = () => {};

  constructor(
    private readonly context: HostContext,
    private readonly client: GoogleClient,
    private readonly email: string,
  ) {
    this.address = signInAddress(client, email, this.#state, this.#back);
    this.result = new Promise((resolve) => {
      this.#resolve = resolve;
    });
    this.#server = createServer(async (request, response) => {
      const { status = 200, text, result } = await this.#replyTo(request.url ?? "");
      response.writeHead(status, {
        "content-type": "text/plain; charset=utf-8",
        ...(result && { connection: "close" }),
      });
      response.end(text);
      // Replies without a result, such as the 404 for an icon, leave the attempt open. One with a
      // result ends it, with time left for the page to be delivered.
      if (result) this.end(result, LAST_ANSWER);
    });
  }

  /** Waits for the browser, then opens it. */
  async start(): Promise<void> {
    try {
      const { hostname, port } = new URL(this.#back);
      await once(this.#server.listen(Number(port), hostname), "listening");
    } catch {
      return this.end(failed("callback_port_busy"));
    }
    // The attempt may have been ended while the port was being opened, when there was nothing to
    // close yet. The server is then closed here and no browser opens.
    if (this.#hasEnded) return void this.#server.close();
    // Set before the browser opens, so that a slow opener counts towards the limit. Without unref
    // the timer would keep the process alive.
    this.#timer = setTimeout(() => this.end(failed("oauth_timeout")), LONGEST_SIGN_IN).unref();
    await this.context.desktop.opener.openLink(this.address).catch(() => this.end(failed("browser_open_failed")));
  }

  /** Only the first end counts. What is still connected gets a moment when it is to read an answer. */
  end(result: DriveSignIn, patience = 0): void {
    if (this.#hasEnded) return;
    this.#hasEnded = true;
    clearTimeout(this.#timer);
    const cut = setTimeout(() => this.#server.closeAllConnections(), patience);
    // Calls back once the last connection is gone, so the port is free again when the result
    // arrives. It calls back as well if the server never listened, which lets a busy port be
    // reported.
    this.#server.close(() => {
      clearTimeout(cut);
      this.#resolve(result);
    });
  }

  async #replyTo(target: string): Promise<Reply> {
    // A target such as "//" makes no address even with a base, and new URL would throw on it.
    if (!URL.canParse(target, this.#back)) return { status: 400, text: "Invalid callback." };
    const { pathname, searchParams } = new URL(target, this.#back);
    if (pathname !== new URL(this.#back).pathname) return { status: 404, text: "Not found." };
    if (this.#hasEnded) return ENDED;
    // Checked before the error and the code, so that an old tab can neither cancel nor complete
    // this attempt.
    if (searchParams.get("state") !== this.#state) {
      return { status: 400, text: "This Google connection link has expired. Use the latest browser tab." };
    }
    if (searchParams.has("error")) {
      const text = "Google connection cancelled. You can retry from Kavro POS.";
      return { text, result: failed("oauth_cancelled") };
    }
    const code = searchParams.get("code");
    if (!code) {
      const text = "Google did not return an authorization code. Retry from Kavro POS.";
      return { text, result: failed("oauth_failed") };
    }
    try {
      // The await is needed here: without it a rejection would pass by the catch below.
      return await this.#connect(code);
    } catch (error) {
      this.context.log.error("Google Drive could not be connected.", error);
      return { text: "Google Drive connection failed. Retry from Kavro POS.", result: failed("oauth_failed") };
    }
  }

  async #connect(code: string): Promise<Reply> {
    const tokens = await exchangeCode(this.client, code, this.#back);
    if (!mayUseDrive(tokens)) {
      const text =
        "Google Drive access was not allowed. Retry from Kavro POS and tick the Google Drive box on the Google page.";
      return { text, result: failed("drive_scope_missing") };
    }
    const googleEmail = plainEmail(await emailOf(tokens));
    // Whoever has cancelled meanwhile must not find the shop connected.
    if (this.#hasEnded) return ENDED;
    // The shop's address is read anew, because it may have changed while the browser was open. All
    // three must agree.
    if (!googleEmail || googleEmail !== this.email || shopEmail(this.context) !== this.email) {
      const text = "The Google account does not match the POS account email. Retry with the registered email.";
      return { text, result: { ok: false, code: "email_mismatch", googleEmail } };
    }
    // Nothing is awaited between the check for an end and this, so no cancellation can slip in
    // before the account is saved.
    saveDriveAccount(this.context, googleEmail, tokens);
    noteSendsCopies(this.context, true);
    return { text: "Google Drive connected. You can close this window.", result: { ok: true } };
  }
}

/**
 * Has no result, because the end that came first has already settled it.
 */
const ENDED: Reply = { text: "This connection attempt has ended. Please reconnect from Kavro POS." };
