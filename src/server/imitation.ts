/**
 * An answer of the server that the device writes itself, for a document that the server doesn't have yet. Each field that the question asks for has to
 * be told, also in nested records: `undefined` says that the device doesn't know it.
 */
export type Imitation<Answer> = Answer extends null
  ? Answer | undefined
  : Answer extends readonly (infer Element)[]
    ? Imitation<Element>[]
    : Answer extends object
      ? { [Name in keyof Answer]: Imitation<Answer[Name]> }
      : Answer;

/** Lets an imitation pass for the answer: code that reads answers takes `undefined` like `null`. */
export const asAnswer = <Answer>(imitation: Imitation<Answer>): Answer => imitation as Answer;
