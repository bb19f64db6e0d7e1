import { useCallback } from "react";
import type { FeatureAction, FeaturePage } from "../../../shared/people/roles";
import { useAuth } from "../../core/auth";
import { showToast } from "../../core/showToast";

/** For a page: answers whether the user may do something there, and says why not. The first line of every action. */
export function useFeatureGuard<Page extends FeaturePage>(page: Page): (action: FeatureAction<Page>) => boolean {
  const { canFeature } = useAuth();
  return useCallback(
    (action) => {
      if (canFeature(page, action)) return true;
      showToast.error(`Your role cannot ${action} on ${page}. Ask an administrator to update your permissions.`);
      return false;
    },
    [canFeature, page],
  );
}
