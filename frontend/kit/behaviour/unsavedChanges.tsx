import {
  createContext,
  type ReactNode,
  useCallback,
  useContext,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from "react";

/** Saves a form; false when that did not work. */
type Save = () => boolean | Promise<boolean>;

interface UnsavedForms {
  isDirty: boolean;
  /** Whether one of the unsaved forms can save itself. */
  hasSave: boolean;
  register(form: string, dirty: boolean, onSave?: Save): void;
  /** Saves one form after the other; false as soon as one could not be saved. */
  saveAll(): Promise<boolean>;
  clearAll(): void;
}

const NOTHING_UNSAVED: UnsavedForms = {
  isDirty: false,
  hasSave: false,
  register: () => undefined,
  saveAll: async () => true,
  clearAll: () => undefined,
};

const GlobalDirtyCtx = createContext(NOTHING_UNSAVED);

/** The nearest registry of unsaved forms: whoever would throw work away asks it first. */
export const useGlobalDirty = (): UnsavedForms => useContext(GlobalDirtyCtx);

/** Knows the unsaved forms among everything inside it. */
export function GlobalDirtyProvider({ children }: { children: ReactNode }) {
  const forms = useRef(new Map<string, Save | undefined>());
  const [isDirty, setDirty] = useState(false);
  const [hasSave, setHasSave] = useState(false);

  const announce = useCallback(() => {
    setDirty(forms.current.size > 0);
    setHasSave([...forms.current.values()].some(Boolean));
  }, []);

  const register = useCallback(
    (form: string, dirty: boolean, onSave?: Save) => {
      if (dirty) forms.current.set(form, onSave);
      else forms.current.delete(form);
      announce();
    },
    [announce],
  );

  const clearAll = useCallback(() => {
    forms.current.clear();
    announce();
  }, [announce]);

  const saveAll = useCallback(async () => {
    try {
      for (const save of [...forms.current.values()]) if ((await save?.()) === false) return false;
      return true;
    } catch (error) {
      console.error("Could not save changes:", error);
      return false;
    }
  }, []);

  const registry = useMemo(
    () => ({ isDirty, hasSave, register, saveAll, clearAll }),
    [isDirty, hasSave, register, saveAll, clearAll],
  );
  return <GlobalDirtyCtx value={registry}>{children}</GlobalDirtyCtx>;
}

/** For a form: says whether it has unsaved changes, and how to save them. */
export function useDirtyGuard(isDirty: boolean, onSave?: Save): void {
  const { register } = useGlobalDirty();
  const [form] = useState(() => `dirty-${Math.random().toString(36).slice(2)}`);
  const latestSave = useRef(onSave);
  const canSave = onSave !== undefined;

  useLayoutEffect(() => {
    latestSave.current = onSave;
  });

  useLayoutEffect(() => {
    register(form, isDirty, canSave ? () => latestSave.current?.() ?? true : undefined);
    return () => register(form, false);
  }, [register, form, isDirty, canSave]);
}
