/** A small PDF with some lines of text, for documents that somebody else has made. */
export function onePagePdf(lines: string[]): Buffer {
  const text = lines.map((line) => `(${written(line)}) Tj T*`).join('\n');
  const content = `BT /F1 14 Tf 22 TL 60 780 Td\n${text}\nET`;
  return pdfFile([
    '<< /Type /Catalog /Pages 2 0 R >>',
    '<< /Type /Pages /Kids [3 0 R] /Count 1 >>',
    '<< /Type /Page /Parent 2 0 R /MediaBox [0 0 595 842] /Contents 4 0 R /Resources << /Font << /F1 5 0 R >> >> >>',
    `<< /Length ${content.length} >>\nstream\n${content}\nendstream`,
    `<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica /Encoding << /Type /Encoding /Differences [${differences}] >> >>`,
  ]);
}

/** A PDF of these objects, the first of which is its root. They know each other by their places. */
export function pdfFile(objects: string[]): Buffer {
  let file = '%PDF-1.4\n';
  const places = objects.map((object, index) => {
    const place = file.length;
    file += `${index + 1} 0 obj\n${object}\nendobj\n`;
    return `${String(place).padStart(10, '0')} 00000 n \n`;
  });
  const table = `xref\n0 ${objects.length + 1}\n0000000000 65535 f \n${places.join('')}`;
  const end = `trailer\n<< /Size ${objects.length + 1} /Root 1 0 R >>\nstartxref\n${file.length}\n%%EOF\n`;
  return Buffer.from(file + table + end, 'latin1');
}

/** The built-in fonts have Croatian letters, but no number for them: they get those from 128 on. */
const letters = {
  č: 'ccaron',
  ć: 'cacute',
  đ: 'dcroat',
  š: 'scaron',
  ž: 'zcaron',
  Č: 'Ccaron',
  Ć: 'Cacute',
  Đ: 'Dcroat',
  Š: 'Scaron',
  Ž: 'Zcaron',
};
const differences = `128 /${Object.values(letters).join(' /')}`;

const written = (line: string) =>
  line.replace(/[\\()]/g, '\\$&').replace(/[čćđšž]/gi, (letter) => String.fromCharCode(128 + Object.keys(letters).indexOf(letter)));
