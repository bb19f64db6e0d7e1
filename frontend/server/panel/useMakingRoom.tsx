import { DatabaseBackup } from "lucide-react";
import { useState } from "react";
import type { CounterAnswer } from "../../../shared/bridge/counterChannel";
import { SOLD_SINCE } from "../../../shared/bridge/lostServerOperations";
import type { Cancelled } from "../../../shared/bridge/operations";
import { BRINGS_RECORDS, LEAVES_RECORDS } from "../../../shared/bridge/pairingOperations";
import { IN_THE_WAY, LEAVES_BILLS } from "../../../shared/bridge/serverOperations";
import { DangerQuestion } from "../../kit";

/** By the code of the refusal. */
const QUESTIONS: Record<string, Pick<Question, "title" | "action" | "wide">> = {
  [IN_THE_WAY]: { title: "Put the present shop database aside?", action: "Put aside and go on" },
  [SOLD_SINCE]: { title: "Leave the bills of this PC behind?", action: "Bring the counter back" },
  [LEAVES_RECORDS]: { title: "Leave the records of this PC behind?", action: "Leave them and connect", wide: true },
  [BRINGS_RECORDS]: { title: "Connect this PC with what it has sold?", action: "Connect", wide: true },
  [LEAVES_BILLS]: { title: "Go on without this PC's latest bills?", action: "Restore the copy all the same" },
};

interface Question {
  title: string;
  action: string;
  /** For one that names many records. */
  wide?: true;
  why: string;
  answer(isConfirmed: boolean): void;
}

/**
 * For bringing back a whole shop, or the counter that a PC was, and for joining a shop. Where a damaged database or a wrong
 * shop stands in its place, or records of this PC would be left behind, somebody is asked first. `question` is to be shown.
 */
export function useMakingRoom() {
  const [asked, ask] = useState<Question>();
  const makingRoom = async <Data extends Cancelled>(
    bringIn: (confirmed?: true) => Promise<CounterAnswer<Data>>,
  ): Promise<CounterAnswer<Data | Cancelled>> => {
    const answer = await bringIn();
    const asking = answer.ok ? undefined : QUESTIONS[answer.code ?? ""];
    if (answer.ok || !asking) return answer;
    const isConfirmed = await new Promise<boolean>((resolve) => ask({ ...asking, why: answer.error, answer: resolve }));
    ask(undefined);
    return isConfirmed ? bringIn(true) : { ok: true, data: { cancelled: true } };
  };
  const question = asked && (
    <DangerQuestion
      icon={DatabaseBackup}
      title={asked.title}
      description={asked.why}
      action={asked.action}
      wide={asked.wide}
      onConfirm={() => asked.answer(true)}
      onCancel={() => asked.answer(false)}
    />
  );
  return { makingRoom, question };
}
