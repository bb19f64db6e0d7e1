/** How the channels of the bridge are typed: the screens call them, the host implements them. */

// biome-ignore lint/suspicious/noExplicitAny: any argument list fits a channel method
type AnyMethod = (...values: any[]) => unknown;

/** A push: the screens hand in a callback and get back what ends the subscription. */
export type Push<Value> = (callback: (value: Value) => void) => () => void;

type IsPushName<Name> = Name extends `on${Capitalize<string>}` ? true : false;

/**
 * What the host writes for a channel's type: each method takes the context first; pushes are not methods.
 * A nested record of methods (`adminRecovery.create`) stays nested.
 */
export type HostSide<Channel, Context> = {
  [Name in keyof Channel as IsPushName<Name> extends true ? never : Name]: Channel[Name] extends AnyMethod
    ? (
        context: Context,
        ...values: Parameters<Channel[Name]>
      ) => Awaited<ReturnType<Channel[Name]>> | Promise<Awaited<ReturnType<Channel[Name]>>>
    : HostSide<Channel[Name], Context>;
};
