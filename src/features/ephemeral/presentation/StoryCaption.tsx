/**
 * What a story says beside its picture, in the editor as in the viewer. It stands below the picture, where
 * it covers nothing that was written on it, and leaves room for the controls at the end.
 */
export function StoryCaption({ children: caption }: { children: string | null | undefined }) {
  if (!caption?.trim()) return null;
  return (
    <div className="ql-ephemeral-caption">
      <p className="line-clamp-12 wrap-anywhere whitespace-pre-line">{caption.trim()}</p>
    </div>
  );
}
