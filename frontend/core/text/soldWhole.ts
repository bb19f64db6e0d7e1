/** Of goods that are sold by the piece another quantity counts than was typed. */
export const soldWhole = (name: string, counted: number, typed: number): string =>
  `${name} is sold whole: ${counted}, not ${typed}.`;
