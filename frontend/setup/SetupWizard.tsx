import { useEffect, useEffectEvent, useRef, useState } from "react";
import { flushSync } from "react-dom";
import type { BackupFileEntry } from "../../shared/bridge/backupMethods";
import { SetupRestore } from "../backup";
import { hasHost } from "../core/bridge";
import { BottomBar } from "./BottomBar";
import { focusFirstInvalidField } from "./focusFirstInvalidField";
import { AdminStep, WeakPasswordQuestion } from "./pages/AdminStep";
import { BackupStep } from "./pages/BackupStep";
import { BusinessDetailsStep } from "./pages/BusinessDetailsStep";
import { BusinessInfoStep } from "./pages/BusinessInfoStep";
import { InstallingPage } from "./pages/InstallingPage";
import { WelcomePage } from "./pages/WelcomePage";
import { StepFrame } from "./StepFrame";
import { useInstallation } from "./useInstallation";
import {
  type Answers,
  answersOf,
  checkStep,
  type Errors,
  NO_ANSWERS,
  passwordStrength,
  type ShopProfile,
  type Step,
  type StepProps,
  stepAfter,
  stepBefore,
} from "./wizardState";
import "./setup.css";

/** The highest strength of a password that is asked about once more. */
const WEAK = 2;

interface Props {
  /** The shop stands, and its administrator is signed in. */
  onComplete(): void;
  /** Given where this PC can be used in several ways. */
  onChangeRole?(): void;
  /** Of a shop that comes back on this PC: nobody has to tell it once more. */
  profile?: ShopProfile;
}

/** Turns an empty PC into a shop. Until the last step nothing is stored. */
export function SetupWizard({ onComplete, onChangeRole, profile }: Props) {
  const [step, setStep] = useState<Step>(profile ? "info" : "welcome");
  const [answers, setAnswers] = useState(profile ? answersOf(profile) : NO_ANSWERS);
  const [errors, setErrors] = useState<Errors>({});
  const [isAskingPassword, setAskingPassword] = useState(false);
  const [isRestoring, setRestoring] = useState(false);
  /** Nothing while the host still looks for them. */
  const [foundBackups, setFoundBackups] = useState<readonly BackupFileEntry[]>();
  const { installation, start, retry } = useInstallation(answers);
  const area = useRef<HTMLElement>(null);

  const passes = (): boolean => {
    const found = checkStep(step, answers);
    // The messages must be on the page before one of their fields can take the focus.
    flushSync(() => {
      setErrors(found ?? {});
      if (step === "backup" && found?.businessType) setStep("info");
    });
    if (found) focusFirstInvalidField(area.current);
    return !found;
  };
  const goOn = () => {
    if (step === "installing" || isAskingPassword || !passes()) return;
    if (step === "admin" && passwordStrength(answers.adminPassword) <= WEAK) return setAskingPassword(true);
    setStep(stepAfter(step));
    if (step === "backup") void start();
  };

  useEffect(() => {
    window.posDesktop?.findSetupBackups?.().then(setFoundBackups, () => setFoundBackups([]));
  }, []);

  const goOnWithEnter = useEffectEvent((event: KeyboardEvent) => {
    if (isRestoring || event.key !== "Enter" || event.repeat || event.isComposing) return;
    const hasOwnUse =
      event.target instanceof Element && event.target.closest('textarea, button:not([role="checkbox"]), form');
    if (hasOwnUse) return;
    event.preventDefault();
    goOn();
  });
  useEffect(() => {
    window.addEventListener("keydown", goOnWithEnter);
    return () => window.removeEventListener("keydown", goOnWithEnter);
  }, []);

  const props: StepProps = {
    answers,
    errors,
    onAnswer(changes: Partial<Answers>, found: Errors = {}) {
      setAnswers((known) => ({ ...known, ...changes }));
      const settled = Object.fromEntries(Object.keys(changes).map((field) => [field, null]));
      setErrors((shown) => ({ ...shown, ...settled, ...found }));
    },
    onNext: goOn,
    onBack: () => setStep(stepBefore(step)),
  };

  if (isRestoring) return <SetupRestore initial={foundBackups} onBack={() => setRestoring(false)} />;
  return (
    <div className="flex h-dvh flex-col">
      {step === "welcome" ? (
        <WelcomePage
          latestBackup={foundBackups?.[0]}
          onStart={goOn}
          onRestore={hasHost() ? () => setRestoring(true) : undefined}
          onChangeRole={onChangeRole}
        />
      ) : (
        <StepFrame step={step} areaRef={area}>
          {step === "info" && <BusinessInfoStep {...props} />}
          {step === "details" && <BusinessDetailsStep {...props} />}
          {step === "admin" && <AdminStep {...props} />}
          {step === "backup" && <BackupStep {...props} />}
          {step === "installing" && (
            <InstallingPage
              installation={installation}
              answers={answers}
              onRetry={retry}
              // What a shop can be refused for is its registration with the tax authority.
              onBack={() => setStep(answers.fbrRegistered ? "details" : "backup")}
              onComplete={onComplete}
            />
          )}
        </StepFrame>
      )}
      {isAskingPassword && (
        <WeakPasswordQuestion
          onCancel={() => setAskingPassword(false)}
          onContinue={() => {
            setAskingPassword(false);
            setStep("backup");
          }}
        />
      )}
      <BottomBar />
    </div>
  );
}
