"""Trains a network in several processes that learn from different pictures and often take the mean of all."""

import sys
import time
from os.path import exists
from pathlib import Path

import numpy as np
import torch
from torch import distributed, multiprocessing, nn

# Workers that met after every step would mostly wait for each other.
STEPS_ALONE = 10
SECONDS_BETWEEN_SAVES = 60
# All workers wait for a check.
SECONDS_BETWEEN_CHECKS = 900


def train(make_network, load, error_of_some, check):
    """
    Takes its wishes from the command line: OUTPUT MINUTES WORKERS TRAINING_FOLDER… -- CHECKED_FOLDER. When OUTPUT is
    there already, training goes on from it, in smaller steps.
    """
    output, minutes, workers, *folders = sys.argv[1:]
    middle = folders.index("--")
    # Where the workers find each other. One that was stopped leaves it behind.
    meeting = Path(f"{output}.meeting").resolve()
    meeting.unlink(missing_ok=True)
    functions = (make_network, load, error_of_some, check)
    wishes = (int(workers), meeting.as_uri(), output, float(minutes), folders[:middle], folders[middle + 1])
    multiprocessing.spawn(learn, (functions, *wishes), int(workers))


def learn(worker, functions, workers, meeting, output, minutes, folders, checked):
    make_network, load, error_of_some, check = functions
    # Numbers next to nothing are many times slower than others.
    torch.set_flush_denormal(True)
    torch.set_num_threads(1)
    np.random.seed(time.time_ns() % 2**32)
    network, rate = make_network(), 2e-3
    if exists(output):
        network.load_state_dict(torch.load(output))
        rate = 5e-4
    # Convolutions take half as long when the channels of a place stand together.
    network = network.to(memory_format=torch.channels_last)
    distributed.init_process_group("gloo", meeting, rank=worker, world_size=workers)
    optimizer = torch.optim.AdamW(network.parameters(), rate, weight_decay=0.02)
    data = [load(folder) for folder in folders]
    amounts = np.array([len(pictures) for pictures, *_ in data])
    start = last_save = last_check = time.time()
    done, step = meet(network, workers, 0.0), 0
    while done < 1:
        optimizer.param_groups[0]["lr"] = rate * min(1, (step + 1) / 20) * max(0.02, 1 - done)
        error = error_of_some(network, data[np.random.choice(len(data), p=amounts / amounts.sum())], done)
        optimizer.zero_grad()
        error.backward()
        nn.utils.clip_grad_norm_(network.parameters(), 1.0)
        optimizer.step()
        step += 1
        if step % STEPS_ALONE > 0:
            continue
        done = meet(network, workers, (time.time() - start) / 60 / minutes)
        if worker > 0:
            continue
        print(step, f"{time.time() - start:.0f} s", f"{error.item():.3f}", flush=True)
        if time.time() - last_save > SECONDS_BETWEEN_SAVES or done >= 1:
            torch.save(network.state_dict(), output)
            last_save = time.time()
        if time.time() - last_check > SECONDS_BETWEEN_CHECKS or done >= 1:
            network.eval()
            with torch.no_grad():
                print(check(network, checked), flush=True)
            network.train()
            last_check = time.time()


def meet(network, workers, done):
    """Goes on with the mean of what all workers have learnt, and of how far they are."""
    numbers = [value for value in network.state_dict().values() if value.is_floating_point()]
    together = torch.cat([*[value.flatten() for value in numbers], torch.tensor([done])])
    distributed.all_reduce(together)
    *means, done = (together / workers).split([*[value.numel() for value in numbers], 1])
    for value, mean in zip(numbers, means):
        value.copy_(mean.view_as(value))
    return done.item()


def some_of(amount, wanted):
    """Neighbours in a file are read much sooner than pictures from everywhere in it, and are no more alike."""
    first = np.random.randint(amount - wanted + 1)
    return slice(first, first + wanted)


def shares(kinds, found):
    """How much of each kind of picture is found, in words."""
    return "  ".join(f"{kind}: {100 * found[kinds == kind].mean():.0f} %" for kind in ("screen", "print", "photo", "set"))
