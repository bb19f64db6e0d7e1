import { toast } from "sonner";

/** How long a question stands, and within which a second press of the same button answers it. */
export const CONFIRM_MS = 15_000;
/** How long a notice of several sentences stands. */
export const READ_MS = 15_000;
const READ_A_LETTER_MS = 60;

interface Action {
  label: string;
  onClick(): void;
}

let question: string | number | undefined;
let lastError: string | number | undefined;

/** Short notices at the top right; the worse the news, the longer they stay. */
export const showToast = {
  success: (message: string, duration = 2_500) => void toast.success(message, { duration }),
  /** Good news that leaves something to do: it stays longer, with the button for it. */
  todo: (message: string, action?: Action, duration = 12_000) => void toast.success(message, { duration, action }),
  /** While something takes a moment; how it went takes the place of the notice. */
  working(message: string) {
    const id = toast.loading(message);
    return {
      success: (outcome: string, duration: number) => void toast.success(outcome, { id, duration }),
      error: (outcome: string) => void toast.error(outcome, { id, duration: 8_000 }),
    };
  },
  /** One with an id takes the place of the one before, however often it is asked for. The longer, the longer it stands. */
  info: (message: string, id?: string) =>
    void toast.info(message, { duration: Math.max(3_000, message.length * READ_A_LETTER_MS), id }),
  warning: (message: string, duration = 5_000, action?: Action) => void toast.warning(message, { duration, action }),
  error(message: string, duration = 8_000) {
    lastError = toast.error(message, { duration });
  },
  /** Answers what takes the last error away: once a second try has worked, it must not look as if that had failed. */
  errorRemover(): () => void {
    const id = lastError;
    return () => void (id !== undefined && toast.dismiss(id));
  },
  /** Asks for the same press again. It stands until then, but not over what comes after the answer. */
  question(message: string, duration = CONFIRM_MS) {
    showToast.answered();
    question = toast.warning(message, { duration });
  },
  answered() {
    if (question !== undefined) toast.dismiss(question);
    question = undefined;
  },
};
