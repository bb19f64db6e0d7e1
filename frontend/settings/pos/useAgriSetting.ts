import type { AgriConfig } from "../../../shared/records/settings";
import { getAgriSettings, saveAgriSettings } from "../../core/settings";
import { showToast } from "../../core/showToast";
import { useStored } from "../../core/store/useStored";
import { useAction, useFeatureGuard } from "../../kit";

/** One of the agri settings as it is stored, and how to change it. */
export function useAgriSetting<Name extends keyof AgriConfig>(name: Name, say?: (problem: string) => void) {
  const value = useStored(getAgriSettings)[name];
  const mayDo = useFeatureGuard("Settings");
  const { run, error, setError } = useAction("The agriculture setting could not be saved.", say);

  /** `read` gives the new value or refuses; answers whether it is stored. */
  const save = async (read: () => AgriConfig[Name]): Promise<boolean> => {
    if (!mayDo("edit")) return false;
    return run(async () => {
      const next = read();
      if (next === value) return;
      await saveAgriSettings({ [name]: next });
      showToast.success("Agriculture setting saved");
    });
  };
  return { value, save, error, setError };
}
