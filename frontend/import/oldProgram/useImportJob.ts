import { useEffect, useEffectEvent, useRef, useState } from "react";
import { COMMITTING } from "../../../shared/import/committing";
import type {
  ImportCommand,
  ImportEvent,
  ImportPreview,
  ImportResponse,
  ImportSummary,
  ProgramQuestion,
} from "../../../shared/import/importProtocol";
import { desktopMessage } from "../../core/desktopMessage";
import { whenAnswering } from "../../core/whenAnswering";
import { stopTelling, tellOutcome } from "./tellOutcome";

/** A file that asks for its password. */
interface LockedFile {
  path: string;
  isWrong: boolean;
}

interface Job {
  /** A request or a step of the job is under way. */
  isBusy: boolean;
  /** A dropped file is on its way to the host. */
  isSending: boolean;
  /** The job writes into the shop. */
  isCommitting: boolean;
  progress: { percent: number; message: string };
  error: string;
  preview?: ImportPreview;
  /** What has to be known before anything is written. */
  question?: ProgramQuestion;
  locked?: LockedFile;
  summary?: ImportSummary;
  /** The records were only made ready for the shop server. */
  isStaged: boolean;
}

const IDLE: Job = {
  isBusy: false,
  isSending: false,
  isCommitting: false,
  progress: { percent: 0, message: "" },
  error: "",
  isStaged: false,
};

const SPREADSHEET = /\.(?:csv|json|xlsx?)$/i;

interface Options {
  /** Takes a file that is no backup. */
  onTabularFile(file: File): void;
  /** A source was read, or read anew: what was chosen before counts no more. */
  onPreview(preview: ImportPreview): void;
}

/** An import from another program as the host carries it out, from the choice of its source to the summary. */
export function useImportJob({ onTabularFile, onPreview }: Options) {
  const [job, setJob] = useState(IDLE);
  const [jobId, setJobId] = useState("");
  /** Events can come before the answer that names their job, even its last one. */
  const current = useRef("");
  const ended = useRef("");
  const isGone = useRef(false);
  const sending = useRef(new AbortController());
  const change = (changes: Partial<Job>) => setJob((known) => ({ ...known, ...changes }));
  const follow = (id: string) => {
    current.current = id;
    setJobId(id);
  };

  const hear = useEffectEvent((event: ImportEvent) => {
    if (current.current && event.jobId !== current.current) return;
    // Nobody here can have called off a job without knowing it: another window has left it.
    if (!current.current && event.type === "cancelled") return;
    // Somebody comes back to an import that went on meanwhile.
    const isFoundRunning = !current.current && !job.isBusy;
    follow(event.jobId);
    switch (event.type) {
      case "progress":
        return change({ progress: event, ...(isFoundRunning && { isBusy: true, isCommitting: true }) });
      case "preview":
        change({ preview: event.preview, isBusy: false, isCommitting: false });
        return onPreview(event.preview);
      case "question":
        return change({ question: event.question, isBusy: false, isCommitting: false });
      case "done":
        setJob({ ...IDLE, summary: event.summary, isStaged: event.shopStaged === true });
        break;
      case "error": {
        const { error, code, filePath } = event;
        const locked = code && filePath ? { path: filePath, isWrong: code === "password_wrong" } : undefined;
        setJob({ ...IDLE, locked, error: locked ? "" : error });
        break;
      }
      case "cancelled":
        setJob({ ...IDLE, error: "Import cancelled; no partial transaction was kept." });
    }
    ended.current = event.jobId;
    follow("");
  });

  const leave = useEffectEvent(() => {
    isGone.current = true;
    sending.current.abort();
    if (!current.current) return;
    // What is decided goes on while somebody sells.
    if (job.isCommitting) tellOutcome(current.current);
    else giveUp(current.current);
  });
  useEffect(() => {
    isGone.current = false;
    stopTelling();
    const stop = window.posImporter?.subscribe(hear);
    return () => {
      stop?.();
      leave();
    };
  }, []);

  /** Sends a request, and says why it failed. What the job does then comes as events. */
  const send = async (request: () => Promise<ImportResponse>, whenFailed: Partial<Job> = {}) => {
    try {
      return await request();
    } catch (failure) {
      const error = desktopMessage(failure, "Something went wrong. Please try again.");
      change({ isBusy: false, isSending: false, isCommitting: false, error, ...whenFailed });
      return undefined;
    }
  };
  const begin = (changes: Partial<Job>) =>
    change({ isBusy: true, error: "", progress: IDLE.progress, question: undefined, ...changes });
  const take = (response: ImportResponse | undefined) => {
    if (isGone.current && response?.jobId) giveUp(response.jobId);
    else if (response?.jobId && response.jobId !== ended.current) follow(response.jobId);
    else if (response && !response.jobId) {
      // A spreadsheet was a job for as long as it was read.
      follow("");
      setJob(IDLE);
    }
    if (response?.manualFile) onTabularFile(fileOf(response.manualFile));
  };
  const open = async (request: () => Promise<ImportResponse>, isSending = false) => {
    setJob({ ...IDLE, isBusy: true, isSending });
    const response = await send(request);
    if (!response) follow("");
    take(response);
  };
  const command = (request: ImportCommand, changes: Partial<Job>) => {
    begin(changes);
    return send(() => ask(request));
  };

  return {
    ...job,
    jobId,
    canCancel: jobId ? job.progress.message !== COMMITTING : job.isSending,
    /** Holds something that would be lost by going elsewhere. */
    isActive: job.isBusy || jobId !== "" || Boolean(job.preview ?? job.locked ?? job.summary),
    choose: () => open(() => ask({ op: "choose" })),
    chooseFolder: () => open(() => ask({ op: "openFolder" })),
    async drop(file: File) {
      if (job.isBusy || jobId) return;
      if (SPREADSHEET.test(file.name)) {
        setJob(IDLE);
        return onTabularFile(file);
      }
      sending.current = new AbortController();
      await open(() => sendFile(file, sending.current.signal), true);
    },
    async unlock(password: string) {
      const { locked } = job;
      if (!locked) return;
      begin({ locked: undefined });
      take(await send(() => ask({ op: "open", filePath: locked.path, password }), { locked }));
    },
    giveUpPassword: () => setJob(IDLE),
    readAs: (encoding: EncodingCommand["encoding"]) => command({ op: "encoding", jobId, encoding }, {}),
    commit: (choice: Omit<CommitCommand, "op" | "jobId">) =>
      command({ op: "commit", jobId, ...choice }, { isCommitting: true }),
    leaveOpen: () => change({ question: undefined }),
    archive: () => command({ op: "archive", jobId }, { isCommitting: true }),
    cancel: () => (jobId ? send(() => ask({ op: "cancel", jobId })) : sending.current.abort()),
  };
}

export type ImportJob = ReturnType<typeof useImportJob>;
type EncodingCommand = Extract<ImportCommand, { op: "encoding" }>;
type CommitCommand = Extract<ImportCommand, { op: "commit" }>;

function importer() {
  if (!window.posImporter) throw new Error("Backups of other programs are read in the shop's own window alone.");
  return window.posImporter;
}
const ask = async (request: ImportCommand) => importer().request(request);

/** Whoever calls it off need not wait until its drive answers. */
async function sendFile(file: File, signal: AbortSignal): Promise<ImportResponse> {
  const calledOff = new Promise<ImportResponse>((resolve) =>
    signal.addEventListener("abort", () => resolve({ cancelled: true }), { once: true }),
  );
  const sent = whenAnswering(file, signal).then(() => importer().openFile(file, signal));
  const giveUpLate = ({ jobId }: ImportResponse) => signal.aborted && jobId && giveUp(jobId);
  sent.then(giveUpLate, () => undefined);
  return Promise.race([sent, calledOff]);
}

/** Nobody hears of the job any more. */
const giveUp = (jobId: string) => void ask({ op: "cancel", jobId }).catch(() => undefined);

/** A spreadsheet that was chosen among the backups. */
function fileOf({ name, dataBase64 }: { name: string; dataBase64: string }): File {
  return new File([Uint8Array.from(atob(dataBase64), (character) => character.charCodeAt(0))], name);
}
