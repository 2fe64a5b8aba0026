import Markdown, { type Components } from 'react-markdown';

const components: Components = {
  a: ({ href, children }) => (
    <a href={href || undefined} target="_blank" rel="noreferrer">
      {children}
    </a>
  ),
  // Loading it would tell a stranger's server who reads the message, and when.
  img: ({ alt }) => <span data-picture>{alt}</span>,
};

export function MessageMarkdown({ text }: { text: string }) {
  return (
    <div className="ql-chat-markdown">
      <Markdown components={components}>{text}</Markdown>
    </div>
  );
}
