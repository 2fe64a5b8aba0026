/** How a command of a visitor stands; each profile post keeps its own. */
type BindingStatus = 'idle' | 'pending' | 'uncertain' | 'conflict' | 'forbidden';

interface Binding<S> {
  getSnapshot(): S;
  subscribe(observer: () => void): () => void;
}

/** The poll of one post on the page of a worker's profile. It reads nothing until it is opened. */
export interface ProfilePollBinding
  extends Binding<{
    status: 'idle' | 'loading' | 'ready' | 'error';
    mutation_status: BindingStatus;
    poll: { question: string; options: readonly string[] } | null;
    counts: readonly number[] | null;
    total: number | null;
    viewer_option: number | null;
    results_visible: boolean;
    can_vote: boolean;
  }> {
  open(): unknown;
  close(): unknown;
  refresh(): unknown;
  requestDesired(index: number): Promise<boolean>;
  retry(): unknown;
}
