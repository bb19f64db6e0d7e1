import type { AgriConfig } from "../../../shared/records/settings";
import { getAgriSettings } from "../../core/settings";
import { useStored } from "../../core/store/useStored";
import { useAction, useFeatureGuard } from "../../kit";
import { useSaveSettings } from "./shopSettings";

/** One of the agri settings as it is stored, and how to change it. */
export function useAgriSetting<Name extends keyof AgriConfig>(name: Name, say?: (problem: string) => void) {
  const value = useStored(getAgriSettings)[name];
  const saveSettings = useSaveSettings();
  const mayDo = useFeatureGuard("Settings");
  const { run, error, setError } = useAction("The agriculture setting could not be saved.", say);

  /** `read` gives the new value or refuses; answers whether it is stored. */
  const save = async (read: () => AgriConfig[Name]): Promise<boolean> => {
    if (!mayDo("edit")) return false;
    return run(async () => {
      const next = read();
      if (next === value) return;
      await saveSettings({ agri: { [name]: next } }, "Agriculture setting saved");
    });
  };
  return { value, save, error, setError };
}
