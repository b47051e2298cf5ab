export interface Clock {
  /** Left out where the engine may read the machine's time. */
  now?: () => number;
  /** Runs `task` once after `delay` milliseconds; answers the function that cancels it. */
  schedule(task: () => void, delay: number): () => void;
}

export const realClock: Clock = {
  schedule(task, delay) {
    const timer = setTimeout(task, delay);
    return () => clearTimeout(timer);
  },
};
