// @vitest-environment jsdom
import { act } from "react";
import { type NavigateFunction, useNavigate } from "react-router";
import { expect, test } from "vitest";
import { openScreen } from "../../core/testing/openScreen";
import { useIsPurchased } from "./useIsPurchased";

/**
 * Set anew whenever Form draws, so that the test can navigate from outside the component.
 */
let navigate: NavigateFunction;

function Form({ isTyped }: { isTyped: boolean }) {
  navigate = useNavigate();
  return useIsPurchased(isTyped) ? "The purchase brings its stock." : "How many are there?";
}

test.each([
  [false, "How many are there?"],
  [true, "The purchase brings its stock."],
])(
  "a form that a purchase has opened, and that the list of products leads to (typed: %s): %s",
  async (isTyped, says) => {
    const { page } = await openScreen(<Form isTyped={isTyped} />);
    const go = (state?: object) => act(async () => navigate("/products/add", { state }));
    await go({ isPurchased: true });
    // By its tab.
    await go();
    expect(page.textContent).toBe("The purchase brings its stock.");
    // This visit carries a state without isPurchased, which counts as another product: it resets
    // the form unless something is typed. The bare visit before it carried no state and so changed
    // nothing.
    await go({ productList: {} });
    expect(page.textContent).toBe(says);
  },
);
