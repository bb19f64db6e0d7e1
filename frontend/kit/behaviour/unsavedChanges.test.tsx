// @vitest-environment jsdom
import { act, useState } from "react";
import { expect, test, vi } from "vitest";
import { renderHook } from "../../core/testing/renderHook";
import { GlobalDirtyProvider, useDirtyGuard, useGlobalDirty } from "./unsavedChanges";

/**
 * Gives a test the registry of a fresh provider. One test below registers forms by hand to follow
 * the order and result of `saveAll`; the other goes through `useDirtyGuard`, as a form does.
 */
const registry = () => renderHook(useGlobalDirty, (screen) => <GlobalDirtyProvider>{screen}</GlobalDirtyProvider>);

test("forms are saved in turn, up to the first that fails", async () => {
  const forms = await registry();
  const saved: string[] = [];
  const save = (name: string, result: boolean) => async () => {
    saved.push(name);
    return result;
  };
  await act(async () => {
    forms.current.register("first", true, save("first", true));
    // A form without a save counts as dirty, but `saveAll` passes over it: only an answer of
    // `false` stops the round.
    forms.current.register("without", true);
    forms.current.register("second", true, save("second", false));
    forms.current.register("third", true, save("third", true));
  });
  expect(forms.current).toMatchObject({ isDirty: true, hasSave: true });
  expect(await forms.current.saveAll()).toBe(false);
  // "third" is never asked, since "second" answered `false`.
  expect(saved).toEqual(["first", "second"]);

  vi.spyOn(console, "error").mockImplementation(() => undefined);
  // Registering a known name replaces its save and keeps its place, so the rejection comes first.
  // `saveAll` logs it and answers `false`.
  await act(async () => forms.current.register("first", true, () => Promise.reject(new Error("The disk is full."))));
  expect(await forms.current.saveAll()).toBe(false);
  await act(async () => forms.current.clearAll());
  expect(forms.current).toMatchObject({ isDirty: false, hasSave: false });
  expect(await forms.current.saveAll()).toBe(true);
});

const saved: string[] = [];

function useForm() {
  const [text, setText] = useState("");
  // `push` answers the new length, so this save always reports success.
  useDirtyGuard(text !== "", () => saved.push(text) > 0);
  return { ...useGlobalDirty(), setText };
}

test("a form saves what it holds now, once it is asked to", async () => {
  const form = await renderHook(useForm, (screen) => <GlobalDirtyProvider>{screen}</GlobalDirtyProvider>);
  expect(form.current.isDirty).toBe(false);
  await act(async () => form.current.setText("first"));
  // The form stays dirty, so it isn't registered again; the registered save reaches the newest
  // text through a ref.
  await act(async () => form.current.setText("second"));
  expect(form.current).toMatchObject({ isDirty: true, hasSave: true });
  await form.current.saveAll();
  expect(saved).toEqual(["second"]);
  await act(async () => form.current.setText(""));
  expect(form.current).toMatchObject({ isDirty: false, hasSave: false });
});
