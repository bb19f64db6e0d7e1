import { Copy, Save } from "lucide-react";
import { type ReactNode, useState } from "react";
import { goToUnread } from "../fields/NumberBox";
import { ConfirmDeleteDialog } from "../popups/ConfirmDeleteDialog";
import { NameDialog } from "./NameDialog";

interface Designer<Design> {
  isSaving: boolean;
  /** Answers whether the design on show is stored. */
  save(name: string): Promise<boolean>;
  duplicate(design: Design, name: string, done: () => void): void;
  remove(design: Design): Promise<boolean>;
}

interface Texts {
  /** What is asked before the design on show is saved, and the name that it has or may get. */
  saving: { title: string; note: string; name: string };
  /** Names as a shop gives them, to a design and to a copy. */
  examples: { design: string; copy: string };
}

interface DesignQuestions<Design> {
  askToSave(): void;
  askToCopy(design: Design): void;
  askToDelete(design: Design): void;
  /** Whatever is asked now. */
  questions: ReactNode;
}

type Question<Design> = { about: "save" } | { about: "copy" | "delete"; design: Design };

/** What a designer asks before it saves, copies or deletes a design of the shop's own. */
export function useDesignQuestions<Design extends { name: string }>(
  designer: Designer<Design>,
  { saving, examples }: Texts,
  onSaved: () => void,
): DesignQuestions<Design> {
  const [question, ask] = useState<Question<Design>>();
  const close = () => ask(undefined);
  const deleted = question?.about === "delete" ? question.design : undefined;
  return {
    askToSave() {
      // Another tab can have a designer, too.
      const shown = [...document.querySelectorAll<HTMLElement>(".designer-columns")].find((each) => each.offsetParent);
      if (!goToUnread(shown)) ask({ about: "save" });
    },
    askToCopy: (design) => ask({ about: "copy", design }),
    askToDelete: (design) => ask({ about: "delete", design }),
    questions: (
      <>
        {question?.about === "save" && (
          <NameDialog
            {...saving}
            icon={Save}
            placeholder={`e.g. ${examples.design}`}
            submitLabel="Save"
            busy={designer.isSaving}
            onSubmit={async (typed) => {
              if (!(await designer.save(typed))) return;
              onSaved();
              close();
            }}
            onClose={close}
          />
        )}
        {question?.about === "copy" && (
          <NameDialog
            title="Duplicate Template"
            note="Give the copy a name"
            icon={Copy}
            name={`${question.design.name} (Copy)`}
            placeholder={`e.g. ${examples.copy}`}
            submitLabel="Duplicate"
            busy={designer.isSaving}
            onSubmit={(typed) => designer.duplicate(question.design, typed, close)}
            onClose={close}
          />
        )}
        <ConfirmDeleteDialog
          open={deleted !== undefined}
          itemType="Template"
          itemName={deleted?.name}
          onConfirm={async () => {
            if (deleted && (await designer.remove(deleted))) close();
          }}
          onCancel={close}
        />
      </>
    ),
  };
}
