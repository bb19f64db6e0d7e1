/*
 * Class names that form controls and popup buttons share.
 */
import { classes } from "./classes";

/**
 * With no arguments it leaves room for an icon; `formFieldCls(false, true)` gives a plain control
 * marked wrong.
 */
export const formFieldCls = (withIcon = true, error = false) =>
  classes("control", withIcon && "control-with-icon", error && "control-bad");
export const formFieldIconCls = "control-icon";
export const formLabelCls = "field-label";
export const formCancelBtnCls = "btn btn-popup";
export const formPrimaryBtnCls = "btn btn-popup btn-main";
export const formDangerBtnCls = "btn btn-popup btn-danger";
