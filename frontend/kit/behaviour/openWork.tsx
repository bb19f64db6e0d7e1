import {
  createContext,
  type ReactNode,
  useCallback,
  useContext,
  useEffect,
  useLayoutEffect,
  useMemo,
  useState,
} from "react";

const OpenWorkCtx = createContext({
  has: false,
  report: (_page: string, _isOpen: boolean): void => undefined,
});

/** Whether any open page, shown or hidden, holds work that a restart of the shop would throw away. */
export const useHasOpenWork = (): boolean => useContext(OpenWorkCtx).has;

/** Knows the pages inside it that hold unsaved work, and lets the window ask before it closes over them. */
export function OpenWorkProvider({ children }: { children: ReactNode }) {
  const [pages, setPages] = useState<ReadonlySet<string>>(new Set());
  const report = useCallback((page: string, isOpen: boolean) => {
    setPages((known) => {
      if (known.has(page) === isOpen) return known;
      const others = [...known].filter((other) => other !== page);
      return new Set(isOpen ? [...others, page] : others);
    });
  }, []);
  const has = pages.size > 0;
  useEffect(() => {
    if (!has) return;
    const ask = (event: BeforeUnloadEvent) => event.preventDefault();
    window.addEventListener("beforeunload", ask);
    return () => window.removeEventListener("beforeunload", ask);
  }, [has]);

  const openWork = useMemo(() => ({ has, report }), [has, report]);
  return <OpenWorkCtx value={openWork}>{children}</OpenWorkCtx>;
}

/** For an open page: says whether it holds unsaved work. */
export function useOpenWork(page: string, isOpen: boolean): void {
  const { report } = useContext(OpenWorkCtx);
  useLayoutEffect(() => {
    report(page, isOpen);
    return () => report(page, false);
  }, [report, page, isOpen]);
}
