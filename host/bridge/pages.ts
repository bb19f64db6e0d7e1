import { randomUUID } from "node:crypto";
import type { WebSocket } from "ws";
import type { HostMessage } from "../../shared/bridge/greeting";
import type { MainWindow } from "../context";
import { CallOrder } from "./callOrder";

/** How long a document's window may take to ask for it. */
const OPENING_LIMIT = 10_000;

/** One load of the screens in a browser window. */
interface Page {
  readonly id: string;
  readonly calls: CallOrder;
  socket?: WebSocket;
  /** How much was said on that socket. */
  said: number;
  /** What was said before the page's socket had come. */
  readonly early: HostMessage[];
}

/** The one page that works with the shop: a newer one takes the place of the one before. */
export class Pages implements MainWindow {
  #current: Page | undefined;
  readonly #documents = new Map<string, () => string>();

  open(userId: string | null): string {
    this.say({ say: "takenOver", userId });
    this.#current = { id: randomUUID(), calls: new CallOrder(), said: 0, early: [] };
    return this.#current.id;
  }

  /** The order of a page's calls, or nothing when a newer page has taken over. */
  callsOf(id: unknown): CallOrder | undefined {
    return id === this.#current?.id ? this.#current?.calls : undefined;
  }

  connect(id: string | null, socket: WebSocket): void {
    if (id !== this.#current?.id) {
      send(socket, { say: "takenOver" });
      return;
    }
    this.#current.socket = socket;
    this.#current.said = 0;
    for (const message of this.#current.early.splice(0)) this.say(message);
  }

  /** What is said while a page has lost its socket needs no keeping: it then takes everything as changed. */
  say(message: HostMessage): void {
    if (!this.#current?.socket) {
      this.#current?.early.push(message);
      return;
    }
    this.#current.said += 1;
    send(this.#current.socket, message);
  }

  /** How much the page has to hear before an answer that is given now. */
  get said(): number {
    return this.#current?.said ?? 0;
  }

  setTheme(dark: boolean): void {
    this.say({ say: "theme", dark });
  }

  /** The page opens the window; that it did shows when the document is fetched. */
  showDocument(html: string): Promise<boolean> {
    return new Promise((resolve) => {
      const id = randomUUID();
      const patience = setTimeout(() => {
        this.#documents.delete(id);
        resolve(false);
      }, OPENING_LIMIT);
      this.#documents.set(id, () => {
        clearTimeout(patience);
        this.#documents.delete(id);
        resolve(true);
        return html;
      });
      this.say({ say: "open", address: `/document/${id}` });
    });
  }

  /** A document can be fetched once. */
  takeDocument(id: string): string | undefined {
    return this.#documents.get(id)?.();
  }
}

function send(socket: WebSocket, message: HostMessage): void {
  socket.send(JSON.stringify(message));
}
