import { setImmediate as othersTurn } from 'node:timers/promises';
import type { Plugin } from 'graphql-yoga';

const size = 250;

/** A codebook can have 90 MB. It is written in pieces, so that others get their answers meanwhile. */
export const longAnswers: Plugin = {
  onResultProcess({ result, setResultProcessor }) {
    const { data, errors } = result as { data?: Record<string, unknown> | null; errors?: unknown };
    const [[field, rows] = [], ...more] = Object.entries(data ?? {});
    if (errors || more.length || !Array.isArray(rows) || rows.length <= size) return;
    const parts = written(`${field}`, rows);
    const body = new ReadableStream({
      async pull(controller) {
        const { done, value } = await parts.next();
        if (done) controller.close();
        else controller.enqueue(value);
      },
    });
    const respond = () => new Response(body, { headers: { 'Content-Type': 'application/json; charset=utf-8' } });
    setResultProcessor(respond, 'application/json');
  },
};

async function* written(field: string, rows: unknown[]) {
  const encoder = new TextEncoder();
  for (let start = 0; start < rows.length; start += size) {
    const part = JSON.stringify(rows.slice(start, start + size)).slice(1, -1);
    yield encoder.encode(start ? `,${part}` : `{"data":{${JSON.stringify(field)}:[${part}`);
    await othersTurn();
  }
  yield encoder.encode(']}}');
}
