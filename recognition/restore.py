"""Turns the server's weights back into what training goes on from: the opposite of export.py.

    python3 restore.py ../server/recognition/network.bin grid.pt pieces.pt FOLDER

A norm that became part of its convolution is set up anew, from what the convolution answers to the prepared pictures
of FOLDER. The first guess of the pieces' network isn't there: the server has no use for it.
"""

import sys

import numpy as np
import torch
from torch import nn

import grid
import pieces

PICTURES = 48


class Reader:
    def __init__(self, file):
        with open(file, "rb") as weights:
            self.data = weights.read()
        self.at = 0

    def take(self, kind, amount):
        found = np.frombuffer(self.data, kind, amount, self.at).astype(np.float32)
        self.at += found.size * np.dtype(kind).itemsize
        return torch.from_numpy(found)

    def numbers(self, amount):
        return self.take("<f4", amount)

    def matrix(self, inputs, outputs):
        bias, scales = self.numbers(outputs), self.numbers(outputs)
        return self.take(np.int8, inputs * outputs).view(outputs, inputs) * scales[:, None], bias

    def linear(self, layer):
        layer.weight.data, layer.bias.data = self.matrix(layer.in_features, layer.out_features)

    def norm(self, layer):
        layer.weight.data, layer.bias.data = self.numbers(len(layer.weight)), self.numbers(len(layer.bias))

    def convolution(self, layer, norm=None):
        outputs, inputs, size, _ = layer.weight.shape
        rows, bias = self.matrix(inputs * size * size, outputs)
        layer.weight.data = rows.view(outputs, size, size, inputs).permute(0, 3, 1, 2).contiguous()
        if norm is None:
            layer.bias.data = bias
        else:
            norm.bias.data = bias


def read_grid(reader):
    network = grid.Grid()
    for layer in [*network.near, *network.far, network.back, network.answer[0]]:
        reader.convolution(layer[0], layer[1])
    reader.convolution(network.answer[1])
    return network


def read_pieces(reader):
    network = pieces.Pieces()
    for layer in network.convolutions():
        reader.convolution(layer[0], layer[1])
    describe, side = network.look[-1], pieces.LAST_SIDE
    reader.linear(describe)
    by_channel = describe.weight.data.view(len(describe.weight), side, side, -1).permute(0, 3, 1, 2)
    describe.weight.data = by_channel.reshape(len(describe.weight), -1)
    network.places.data = reader.numbers(network.places.numel()).view_as(network.places)
    for mixing in network.mixings:
        reader.norm(mixing.before)
        reader.linear(mixing.ask)
        reader.linear(mixing.take)
        reader.norm(mixing.after)
        reader.linear(mixing.think[0])
        reader.linear(mixing.think[2])
    reader.norm(network.last)
    reader.linear(network.answer)
    return network


def settle_norms(network, look):
    """Lets each norm learn what it is there to even out, one after the other, so that the answers stay as they are."""
    network.eval()
    for norm in [layer for layer in network.modules() if isinstance(layer, nn.BatchNorm2d)]:
        seen = []
        hook = norm.register_forward_pre_hook(lambda _, inputs: seen.append(inputs[0]))
        look()
        hook.remove()
        variance, mean = torch.var_mean(torch.cat(seen), (0, 2, 3))
        norm.running_mean.copy_(mean)
        norm.running_var.copy_(variance.clamp(min=1e-6))
        norm.weight.data = (norm.running_var + norm.eps).sqrt()
        norm.bias.data += mean


def main(weights, grid_file, pieces_file, folder):
    reader = Reader(weights)
    finding, telling = read_grid(reader), read_pieces(reader)
    assert reader.at == len(reader.data), "These weights are of another layout."
    pictures, corners, sizes, has_board = [part[:PICTURES] for part in grid.load(folder)]
    views = np.stack([grid.training_view(*one)[0] for one in zip(sizes, corners, has_board)])
    seen = grid.look(pictures, views)
    settle_norms(finding, lambda: finding(seen))
    boards, *_ = pieces.load(folder)
    places = np.tile(np.arange(90), (PICTURES, 1))
    squares = pieces.even_out(pieces.cut(boards[:PICTURES], places))
    settle_norms(telling, lambda: telling(squares, torch.from_numpy(places)))
    torch.save(finding.state_dict(), grid_file)
    torch.save(telling.state_dict(), pieces_file)


with torch.no_grad():
    main(*sys.argv[1:])
