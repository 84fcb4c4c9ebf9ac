/** A page of the server's own, for a phone as for a wide screen. */
export const htmlPage = (title: string, content: string) =>
  new Response(
    `<!doctype html><html lang="hr"><meta name="viewport" content="width=device-width"><title>${title}</title>
<style>:root{color-scheme:light dark}body{font:18px sans-serif;max-width:360px;margin:10vh auto;padding:16px}li{margin:16px 0;list-style:none}ul{padding:0}</style>
<h1>${title}</h1>${content}</html>`,
    { headers: { 'Content-Type': 'text/html; charset=utf-8' } },
  );
