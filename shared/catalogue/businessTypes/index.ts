export { agriKindLabel, agriKindValue } from "./agriKinds";
export {
  ATTRIBUTE_LISTS,
  attributeListKey,
  businessAttributeDefaults,
  cleanLegacyAttributeList,
  optionName,
  PROFILE_KEY,
} from "./attributeLists";
export { BUSINESS_TYPES, getBusinessType } from "./businessTypes";
export { isFieldRequired, isFieldShown, withoutHiddenFields } from "./fieldRules";
export type * from "./types";
export { orderedEntries } from "./writeOrder";
