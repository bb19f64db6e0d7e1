import { isDeepStrictEqual } from "node:util";
import type { Worker } from "node:worker_threads";
import type { FigureAnswer, FigureAsked, FigureName, FileAsked, FilePiece } from "../../shared/bridge/figureMethods";
import { Refusal } from "../../shared/refusal";
import type { HostContext } from "../context";
import type { ShopDatabase } from "../database/engine/types";
import { startThread } from "../startThread";
import { type Answer, OUTDATED, type Question } from "./figureQuestions";

const MEMORY_MB = 700;
/** How long a thread without questions is kept: the next one would wait for its start. */
const KEPT_FOR = 2 * 60_000;
/** How long a thread may take to turn to a newer question. It can't while the database sums up years for it. */
const PATIENCE = 150;

interface Asker {
  question: Question;
  /** What several who ask the same share. */
  answer: Promise<unknown>;
  resolve(value: unknown): void;
  reject(error: unknown): void;
}

/**
 * Answers one kind of question, of which the newest alone counts: whoever looks at all years and then at today shall not
 * wait for all years.
 */
class FigureThread {
  readonly #file: string;
  #worker: Worker | undefined;
  #asker: Asker | undefined;
  #timer: NodeJS.Timeout | undefined;

  constructor(file: string) {
    this.#file = file;
  }

  ask(question: Question): Promise<unknown> {
    const before = this.#asker;
    if (before && isDeepStrictEqual(before.question.asked, question.asked)) return before.answer;
    clearTimeout(this.#timer);
    if (before) {
      before.reject(new Refusal(OUTDATED));
      this.#timer = setTimeout(() => this.#replace(), PATIENCE);
    }
    let ends!: Pick<Asker, "resolve" | "reject">;
    const answer = new Promise((resolve, reject) => {
      ends = { resolve, reject };
    });
    this.#asker = { question, answer, ...ends };
    this.#worker ??= this.#start();
    this.#worker.postMessage(question);
    return answer;
  }

  #start(): Worker {
    const worker = startThread("figureWorker", this.#file, { memoryMb: MEMORY_MB });
    worker.unref();
    const isCurrent = () => worker === this.#worker;
    worker.on("message", (answer: Answer) => {
      if (!isCurrent()) return;
      clearTimeout(this.#timer);
      if (answer.number === this.#asker?.question.number) this.#settle(answer);
    });
    worker.on("error", (error: NodeJS.ErrnoException) => {
      if (!isCurrent()) return;
      this.#worker = undefined;
      const isTooMuch = error.code === "ERR_WORKER_OUT_OF_MEMORY";
      const refusal = new Refusal("This is too much for this PC at once. Choose a shorter period.");
      this.#asker?.reject(isTooMuch ? refusal : error);
      this.#asker = undefined;
    });
    return worker;
  }

  #settle(answer: Answer): void {
    const { resolve, reject } = this.#asker as Asker;
    this.#asker = undefined;
    if ("value" in answer) resolve(answer.value);
    else reject("refusal" in answer ? new Refusal(answer.refusal) : answer.fault);
    this.#timer = setTimeout(() => void this.end(), KEPT_FOR).unref();
  }

  /** Lets go of the shop's file. */
  async end(): Promise<void> {
    const worker = this.#worker;
    this.#worker = undefined;
    await worker?.terminate();
  }

  #replace(): void {
    void this.end();
    this.#worker = this.#start();
    this.#worker.postMessage(this.#asker?.question);
  }
}

const threads = new WeakMap<ShopDatabase, Map<Question["name"], FigureThread>>();
let questions = 0;

/** Asks a thread that reads the shop's history, while the host goes on with the cashier. */
function ask({ database, clock }: HostContext, name: Question["name"], asked: unknown): Promise<unknown> {
  const known = threads.get(database) ?? new Map<Question["name"], FigureThread>();
  threads.set(database, known);
  const thread = known.get(name) ?? new FigureThread(database.file);
  known.set(name, thread);
  questions += 1;
  return thread.ask({ number: questions, now: clock(), name, asked });
}

/** To be called before the shop's file is closed, which puts it in order only when nobody reads it any more. */
export async function endFigures(database: ShopDatabase): Promise<void> {
  const known = [...(threads.get(database)?.values() ?? [])];
  await Promise.all(known.map((thread) => thread.end()));
}

export const askFigures = <Name extends FigureName>(context: HostContext, name: Name, asked: FigureAsked<Name>) =>
  ask(context, name, asked) as Promise<FigureAnswer<Name>>;

export const askFilePiece = (context: HostContext, asked: FileAsked | { next: string }) =>
  ask(context, "file", asked) as Promise<FilePiece>;
