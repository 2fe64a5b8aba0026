import Markdown, { type Components, type Options } from 'react-markdown';
import { Pressable } from '#ui/commands/Pressable.tsx';

const components: Components = {
  // An address that could run code arrives empty.
  a: ({ href, children }) => (href ? <Pressable href={href}>{children}</Pressable> : children),
  // Loading it would tell a stranger's server who reads the message, and when.
  img: ({ alt }) => <span data-picture>{alt}</span>,
};

const remarkPlugins: Options['remarkPlugins'] = [
  function keepDefinitions() {
    const data = this.data() as { micromarkExtensions?: object[] };
    // "[Urgente]: chiamami" would define a link, and show nothing.
    (data.micromarkExtensions ??= []).push({ disable: { null: ['definition'] } });
  },
];

/** In "2*50 €" and "+ 30 €" the signs stand for sums, not for emphasis and lists. Code stays as it is. */
const keepSums = (text: string) =>
  text
    .split(/(`[^`]*`)/)
    .map((part, index) =>
      index % 2 === 1
        ? part
        : part
            .replace(/[\p{L}\d)]\*+(?=\d)|[\d)]\*+(?=\()/gu, (signs) =>
              signs.replaceAll('*', String.raw`\*`),
            )
            .replace(/^(\s*)([-+>])(?=\s*(?:€\s*)?\d)/gm, String.raw`$1\$2`),
    )
    .join('');

export function MessageMarkdown({ text }: { text: string }) {
  return (
    <div className="ql-chat-markdown">
      <Markdown {...{ components, remarkPlugins }}>{keepSums(text)}</Markdown>
    </div>
  );
}
