// Shows the first picture as soon as index.html is there, and loads beside the program what it will ask for at once.
import type { Plugin } from 'vite';
import { languages } from '../src/text/languages.ts';

export function firstPicture(): Plugin {
  return {
    name: 'first-picture',
    apply: 'build',
    transformIndexHtml: {
      order: 'post',
      handler(html, { bundle = {}, filename }) {
        if (!filename.endsWith('index.html')) return;
        const chunks = Object.values(bundle).filter((file) => file.type === 'chunk');
        const fileWith = (texts: string) => {
          const chunk = chunks.find(({ moduleIds }) => moduleIds.some((id) => id.endsWith(`virtual:texts/${texts}`)));
          if (!chunk) throw new Error(`No file has the texts "${texts}"`);
          return `/${chunk.fileName}`;
        };
        const files = Object.fromEntries(languages.map((language) => [language, [fileWith(`${language}/first`), fileWith(language)]]));
        const isSignedIn = 'Number("preferences/signIn" in localStorage)';
        const link = `{ rel: "modulepreload", href: ${JSON.stringify(files)}[document.documentElement.lang][${isSignedIn}] }`;
        const texts = `<script>document.head.append(Object.assign(document.createElement("link"), ${link}))</script>`;
        // The browser paints nothing that stands after styles which are still under way.
        const styles = /<link rel="stylesheet".*>/.exec(html)?.[0] ?? '';
        return html.replace(styles, texts).replace('</body>', `${styles}</body>`);
      },
    },
  };
}
