import { DatabaseBackup } from "lucide-react";
import { useState } from "react";
import type { CounterAnswer } from "../../../shared/bridge/counterChannel";
import type { Cancelled } from "../../../shared/bridge/operations";
import { IN_THE_WAY } from "../../../shared/bridge/serverOperations";
import { DangerQuestion } from "../../kit";

interface Question {
  why: string;
  answer(isConfirmed: boolean): void;
}

/**
 * For bringing a whole shop in. Where a damaged database or a wrong shop stands in its place, somebody is asked whether that
 * is put aside. `question` is to be shown.
 */
export function useMakingRoom() {
  const [asked, ask] = useState<Question>();
  const makingRoom = async <Data extends Cancelled>(
    bringIn: (confirmed?: true) => Promise<CounterAnswer<Data>>,
  ): Promise<CounterAnswer<Data | Cancelled>> => {
    const answer = await bringIn();
    if (answer.ok || answer.code !== IN_THE_WAY) return answer;
    const isConfirmed = await new Promise<boolean>((resolve) => ask({ why: answer.error, answer: resolve }));
    ask(undefined);
    return isConfirmed ? bringIn(true) : { ok: true, data: { cancelled: true } };
  };
  const question = asked && (
    <DangerQuestion
      icon={DatabaseBackup}
      title="Put the present shop database aside?"
      description={asked.why}
      action="Put aside and go on"
      onConfirm={() => asked.answer(true)}
      onCancel={() => asked.answer(false)}
    />
  );
  return { makingRoom, question };
}
