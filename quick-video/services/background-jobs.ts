/** The account's list of jobs: kept in storage, added to by submissions, and brought up to date by polling. */

import type { GenerationRequest } from '../domain/generation-request.ts';
import {
  acceptStatus,
  acceptSubmission,
  createVideoJob,
  expireStaleVideoJob,
  failJob,
  GENERATION_FAILED,
  noteFailedPoll,
} from '../domain/job-life.ts';
import { failureMessage } from '../domain/loose-json.ts';
import { videoJobStorageKey } from '../domain/storage-keys.ts';
import { isActiveJob, MAX_VIDEO_JOBS, readStoredVideoJobs, type VideoJob } from '../domain/video-job.ts';
import { account, accountStorage, workspace } from './account.ts';
import { askVideoTask, postVideoTask } from './video-route.ts';

interface JobObserver {
  /** The list, or a job in it, may have changed. */
  refresh(): void;
  announce(news: string): void;
}

const POLL_INTERVAL_MS = 5000;

/** What expires here is written with the next save. */
function loadVideoBackgroundJobs(): VideoJob[] {
  const jobs = readStoredVideoJobs(accountStorage.getItem(videoJobStorageKey));
  for (const job of jobs) expireStaleVideoJob(job);
  return jobs;
}

export class BackgroundJobs {
  /** Newest first. */
  readonly list: VideoJob[];
  /** The job last submitted in this page life, which the creation page follows. */
  followed?: VideoJob;

  private interval?: ReturnType<typeof setInterval>;
  private polling = false;

  /** Reads the stored list, so the account must be bound. */
  constructor(private readonly observer: JobObserver) {
    this.list = loadVideoBackgroundJobs();
  }

  getActiveVideoJob(): VideoJob | undefined {
    return this.list.find(isActiveJob);
  }

  /** The job is stored before the request leaves, so that a submission cut off by a restart is not forgotten. */
  async submit(outline: string, request: GenerationRequest): Promise<void> {
    const job = createVideoJob(outline, request);
    this.followed = job;
    this.list.unshift(job);
    this.publish();

    const news = await postVideoTask(request, job.localId).then(
      (answer) => acceptSubmission(job, answer),
      (failure) => failJob(job, failureMessage(failure, GENERATION_FAILED)),
    );
    this.publish();
    this.startVideoJobPolling();
    this.observer.announce(news);
  }

  startVideoJobPolling(): void {
    if (!this.getActiveVideoJob()) return;
    this.interval ??= setInterval(() => void this.pollPendingVideoJobs(), POLL_INTERVAL_MS);
    void this.pollPendingVideoJobs();
  }

  /** One pass. A status request may outlast the interval; a pass that falls due meanwhile is dropped. */
  async pollPendingVideoJobs(): Promise<void> {
    if (this.polling) return;
    const expired = this.expireStaleVideoJobs();
    const active = this.list.filter(isActiveJob);
    if (active.length === 0) this.stopPolling();

    if (!active.some(({ taskId }) => taskId)) {
      if (expired) this.saveVideoBackgroundJobs();
      this.observer.refresh();
      return;
    }
    this.polling = true;
    try {
      await Promise.all(active.map((job) => this.pollVideoBackgroundJob(job)));
      this.publish();
    } finally {
      this.polling = false;
    }
  }

  private async pollVideoBackgroundJob(job: VideoJob): Promise<void> {
    if (!job.taskId) return;
    const { httpStatus, answer } = await askVideoTask(job.taskId);
    if (!answer) return noteFailedPoll(job, httpStatus);
    const news = acceptStatus(job, answer);
    if (news) this.observer.announce(news);
  }

  private stopPolling(): void {
    clearInterval(this.interval);
    this.interval = undefined;
  }

  private expireStaleVideoJobs(): boolean {
    return this.list.map((job) => expireStaleVideoJob(job)).includes(true);
  }

  private publish(): void {
    this.saveVideoBackgroundJobs();
    this.observer.refresh();
  }

  private saveVideoBackgroundJobs(): void {
    this.list.splice(MAX_VIDEO_JOBS);
    if (!account.accountCacheActive()) return;
    try {
      accountStorage.setItem(videoJobStorageKey, JSON.stringify(this.list));
    } catch (failure) {
      // The job runs on the platform either way, so it is followed on; every later save writes the whole list again.
      console.error('The job list could not be stored:', failure);
      workspace.noteFailedWrite(videoJobStorageKey);
    }
  }
}
