interface DraftsButtonProps {
  disabled?: boolean;
  onClick(): void;
}

/** The way to the saved stories, on both start screens. */
export function DraftsButton(props: DraftsButtonProps) {
  return (
    <button
      type="button"
      className="ql-press ql-ephemeral-control gap-2 bg-white px-4 text-black disabled:opacity-40"
      {...props}
    >
      <span className="size-2 rounded-full bg-amber-ink" />
      Bozza
    </button>
  );
}
