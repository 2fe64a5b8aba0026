/** Workers are named by their login, companies by their alias. */
export interface DemoPost {
  by: string;
  /** Days before the first start, and the time of that day. */
  at: [days: number, time: string];
  text: string;
  /** Drawings in `seed/pictures/`. */
  pictures?: string[];
  audience?: 'followers' | 'private';
  place?: string;
  link?: string;
  /** The question, then the answers. */
  poll?: string[];
  votes?: number;
  likes?: number;
  reposts?: string[];
  /** One comment on each line, as `who: what`. An indented one answers the last that is not. */
  talk?: string;
}

interface Line {
  by: string;
  text: string;
  isAnswer: boolean;
}

export function linesOf(talk = ''): Line[] {
  const lines = talk.split('\n').filter((line) => line.trim());
  const margin = Math.min(...lines.map((line) => line.search(/\S/)));
  return lines.map((line) => {
    const [by, ...words] = line.trim().split(': ');
    return { by: by!, text: words.join(': '), isAnswer: line.search(/\S/) > margin };
  });
}
